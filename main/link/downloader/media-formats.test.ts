/*
 * Checks how raw format descriptions become the list to choose from, and how a link is assigned to
 * a platform. The real functions run without mocks, on descriptions that hold only the fields a
 * rule looks at. Since the rules for sound and for order depend on the whole list, most cases pass
 * several formats together and compare the complete result, order included.
 */
import { expect, test } from 'vitest'
import { generateFormatDisplayName, parseMediaFormats } from './media-formats'
import { resolvePlatformIdentifier } from './platforms'

const streams = (formats: Parameters<typeof parseMediaFormats>[0]) =>
  parseMediaFormats(formats).map(({ formatId, hasVideo, hasAudio }) => [formatId, hasVideo, hasAudio])

test('a format that names no codecs holds both, unless the link offers its sound apart', () => {
  const picture = { format_id: 'picture', ext: 'mp4', height: 720 }
  expect(streams([{ format_id: 'mp4', ext: 'mp4', vcodec: null }])).toEqual([['mp4', true, true]])
  // The sound entry names no acodec, yet vcodec "none" makes it count as sound offered apart, so
  // the picture loses its presumed sound.
  expect(streams([picture, { format_id: 'sound', ext: 'mp4', vcodec: 'none' }])).toEqual([
    ['picture', true, false],
    ['sound', false, true],
  ])
  // An entry with neither picture nor sound is no sound offered apart, so the picture keeps its
  // own.
  expect(streams([picture, { format_id: 'silent', ext: 'mp4', vcodec: 'none', acodec: 'none' }])).toEqual([
    ['picture', true, true],
    ['silent', false, false],
  ])
})

test('formats with picture and sound come first, then the best first, and pictures of the page not at all', () => {
  const [both, none] = [{ vcodec: 'h264', acodec: 'aac' }, 'none']
  const offered = [
    { format_id: 'sound', ext: 'm4a', vcodec: none, acodec: 'aac', tbr: 64 },
    { format_id: 'better sound', ext: 'm4a', vcodec: none, acodec: 'aac', tbr: 128 },
    { format_id: 'silent 1080', ext: 'webm', vcodec: 'vp9', acodec: none, height: 1080 },
    { format_id: '360', ext: 'mp4', ...both, height: 360, tbr: 900 },
    { format_id: '720', ext: 'mp4', ...both, height: 720, tbr: 800 },
    { format_id: '720 again', ext: 'mp4', ...both, height: 720, tbr: 900 },
    { format_id: 'storyboard', ext: 'mhtml' },
    { format_id: 'no extension' },
  ]
  // 720 stays before "720 again" despite 800 against 900, because bit rate counts only where there
  // is no height.
  expect(parseMediaFormats(offered).map(({ formatId }) => formatId)).toEqual([
    '720',
    '720 again',
    '360',
    'silent 1080',
    'better sound',
    'sound',
  ])
})

test('only what is heard has a language', () => {
  const offered = [
    { ext: 'm4a', vcodec: 'none', acodec: 'aac', language: 'EN' },
    { ext: 'm4a', vcodec: 'none', acodec: 'aac', language: 'xx' },
    { ext: 'mp4', vcodec: 'h264', acodec: 'none', language: 'en' },
  ]
  expect(parseMediaFormats(offered).map(({ audioLanguageName }) => audioLanguageName)).toEqual([
    'English',
    'xx',
    undefined,
  ])
})

test.each([
  [{ height: 1080, ext: 'mp4', tbr: 2500.4 }, '1080p MP4 2500k'],
  [{ ext: 'm4a', tbr: 129.5 }, 'M4A 130k'],
  [{ format_id: '0' }, '0'],
])('%j is shown as "%s"', (format, name) => expect(generateFormatDisplayName(format)).toBe(name))

// The dropbox.com row guards the anchors around the "x" pattern: without them, its last letter
// would make it Twitter.
test.each([
  ['https://youtu.be/a', 'Youtube', 'youtube'],
  ['https://www.example.org/talk', 'Generic', 'example.org'],
  ['https://www.dropbox.com/s/x', undefined, 'dropbox.com'],
  ['https://x.com/a', 'Twitter', 'twitter'],
  ['no link', 'Unknown', undefined],
  ['no link', 'Vimeo', 'vimeo'],
])('%s, reported as %s, belongs to %s', (link, reported, platform) => {
  expect(resolvePlatformIdentifier(link, reported)).toBe(platform)
})
