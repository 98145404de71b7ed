/*
 * Makes short recordings of generated sound with ffmpeg, has `joinPieces` make one MP4 of them,
 * and measures what can be heard in it. The cases differ in what changes between or within the
 * pieces: codec, rate, picture or channels. Pieces lie in the app directory under names taken from
 * the case, so that no case overwrites those of another. ffmpeg has to be installed before the
 * first of them runs.
 */
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { beforeAll, expect, test, vi } from 'vitest'
import { ffmpeg } from '../../tests/support/librivox'
import { installFfmpeg } from '../../tests/support/runtime'
import { ffmpegAction } from './ffmpeg.action'
import { joinPieces } from './join-pieces'

vi.mock('@platform', () => import('@platform/testing'))

beforeAll(installFfmpeg)

test.each([
  ['FLAC', ['-c:a', 'flac']],
  ['MP3 at 8 kHz', ['-c:a', 'mp3', '-ar', '8000']],
  ['Speex', ['-c:a', 'libspeex', '-ar', '16000']],
  ['VP8', ['-f', 'lavfi', '-i', 'testsrc=s=64x48:r=5:d=3', '-c:v', 'libvpx', '-c:a', 'libvorbis']],
])('what a station sends in %s is kept', async (name, codec) => {
  const file = (part: string) => join(CONFIG.dirs.appDir, `${name}.${part}`)
  const pieces = [{ path: file('1') }, { path: file('2') }]
  for (const [seed, { path }] of pieces.entries()) {
    // The codec follows the first input, so a row may bring a second `-i` of its own, as VP8 does.
    // The names end in .1 and .2, which tell ffmpeg no format, so it is given.
    await ffmpeg('-f', 'lavfi', '-i', `anoisesrc=d=3:r=44100:seed=${seed}`, ...codec, '-f', 'matroska', path)
  }
  await joinPieces(pieces, file('mp4'))
  // Twice 3 seconds. With 0 digits, less than half a second may be missing or added, so a lost
  // piece shows and padding by a codec does not.
  expect((await ffmpegAction.getMediaInfo(file('mp4'))).duration).toBeCloseTo(6, 0)
})

const PICTURE = ['-f', 'lavfi', '-i', 'testsrc=s=64x48:r=5:d=3', '-c:v', 'libx264']

test.each([
  ['sound at another rate', [...PICTURE, '-c:a', 'aac', '-ar', '22050']],
  ['another codec', [...PICTURE, '-c:a', 'mp3']],
  ['sound alone', ['-c:a', 'aac']],
])('a broadcast with a picture that goes on with %s is kept whole', async (name, format) => {
  const file = (part: string) => join(CONFIG.dirs.appDir, `${name}.${part}`)
  const pieces = [{ path: file('1') }, { path: file('2') }]
  for (const [seed, { path }] of pieces.entries()) {
    // The seed is also the index: the first piece is the same in every row, and the second differs
    // from it.
    const codecs = seed === 0 ? [...PICTURE, '-c:a', 'aac'] : format
    await ffmpeg('-f', 'lavfi', '-i', `anoisesrc=d=3:r=44100:seed=${seed}`, ...codecs, '-f', 'mpegts', path)
  }
  await joinPieces(pieces, file('mp4'))
  // Decoded before it is measured, since an MP4 can state a length that its sound doesn't bear
  // out. `-xerror` has ffmpeg fail on an error instead of going on.
  await ffmpeg('-xerror', '-i', file('mp4'), file('wav'))
  expect((await ffmpegAction.getMediaInfo(file('wav'))).duration).toBeCloseTo(6, 0)
})

test.each(['mpegts', 'nut'])(
  'a broadcast in %s whose sound is sampled otherwise after an advert is kept whole',
  async (format) => {
    const file = (part: string) => join(CONFIG.dirs.appDir, `advert.${format}.${part}`)
    for (const rate of ['44100', '22050']) {
      await ffmpeg('-f', 'lavfi', '-i', `anoisesrc=d=3:r=${rate}`, '-c:a', 'aac', '-f', 'adts', file(rate))
    }
    // Each ADTS frame has its own header, so two streams set end to end are one whose rate changes
    // after 3 seconds.
    writeFileSync(file('aac'), Buffer.concat([readFileSync(file('44100')), readFileSync(file('22050'))]))
    await ffmpeg('-i', file('aac'), '-c', 'copy', '-f', format, file('1'))
    await joinPieces([{ path: file('1') }], file('mp4'))
    await ffmpeg('-i', file('mp4'), file('wav'))
    expect((await ffmpegAction.getMediaInfo(file('wav'))).duration).toBeCloseTo(6, 0)
  },
)

test.each(['212', '122'])('a broadcast in fragmented MP4 with %s channels is heard to its end', async (row) => {
  const file = (part: string) => join(CONFIG.dirs.appDir, `${row}.${part}`)
  const list = ['#EXTM3U', '#EXT-X-VERSION:7', '#EXT-X-TARGETDURATION:3']
  for (const [index, channels] of [...row].entries()) {
    const parts = ['-f', 'hls', '-hls_playlist_type', 'vod', '-hls_segment_type', 'fmp4', '-hls_fmp4_init_filename']
    const output = [...parts, `${row}.${index}.init.mp4`, file(`${index}.m3u8`)]
    await ffmpeg('-f', 'lavfi', '-i', 'sine=d=3:r=44100', '-ac', channels, ...output)
    // Keeps the segments, their lengths and their header file. An end mark taken along would end
    // the joined list after its first part.
    const listed = readFileSync(file(`${index}.m3u8`), 'utf8').match(/^(#EXTINF|#EXT-X-MAP|[^#]).*/gm)!
    list.push('#EXT-X-DISCONTINUITY', ...listed)
  }
  writeFileSync(file('m3u8'), [...list, '#EXT-X-ENDLIST'].join('\n'))
  await ffmpeg('-i', file('m3u8'), '-c', 'copy', '-f', 'mpegts', file('1'))
  await joinPieces([{ path: file('1') }], file('mp4'))
  // One byte for each sample, so a second is 8000 bytes, and silence is 128.
  await ffmpeg('-i', file('mp4'), '-ac', '1', '-ar', '8000', '-f', 'u8', file('raw'))
  const sound = readFileSync(file('raw'))
  const loudness = (second: number) =>
    sound.subarray(8000 * second, 8000 * (second + 1)).reduce((sum, value) => sum + Math.abs(value - 128), 0)
  // Second 7 lies in the third part and second 1 in the first, both with the same tone. Were the
  // end missing, the ratio would be 0.
  expect(loudness(7) / loudness(1)).toBeCloseTo(1, 1)
})
