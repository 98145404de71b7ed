/*
 * Checks how paths become media addresses and how a file's ending decides its type.
 */
import { expect, test } from 'vitest'
import { inferLocalMediaSourceFromPath, toCustomProtocolMediaUrl } from './media-url'

// A plain path is taken literally, so its "%" is encoded again, while a file URL is already
// encoded and keeps "%20". Another host of the app's own scheme counts as a path.
test.each([
  [' /tmp/a b.wav ', '/tmp/a%20b.wav'],
  ['/tmp/a%20b.wav', '/tmp/a%2520b.wav'],
  ['/tmp/Song #1?.mp3', '/tmp/Song%20%231%3F.mp3'],
  ['/tmp/ü.mp3', '/tmp/%C3%BC.mp3'],
  ['C:\\Media\\b.mp4', '/C:/Media/b.mp4'],
  ['//server/share/a.mp4', '//server/share/a.mp4'],
  ['FILE:///tmp/a%20b.wav', '/tmp/a%20b.wav'],
  ['quillmere://public/a.png', '/quillmere://public/a.png'],
])('%s has the media path %s, also when its address is fed in again', (path, expected) => {
  const address = toCustomProtocolMediaUrl(path)
  expect([address, toCustomProtocolMediaUrl(address)]).toEqual(Array(2).fill(`quillmere://media${expected}`))
})

// The last two fall back to MP4 video: "gz" is not in the table, and "mp3" without a dot has no
// ending.
test.each([
  ['Song #1.mp3', 'audio', 'audio/mpeg'],
  ['take.aiff', 'audio', 'audio/aiff'],
  ['take.wma', 'audio', 'audio/x-ms-wma'],
  ['movie.WEBM', 'audio', 'audio/webm'],
  ['clip.MKV?x=1', 'video', 'video/x-matroska'],
  ['a.tar.gz', 'video', 'video/mp4'],
  ['mp3', 'video', 'video/mp4'],
])('%s is %s', (path, mediaType, mimeType) => {
  expect(inferLocalMediaSourceFromPath(path)).toEqual({ mediaType, mimeType })
})
