/*
 * Checks which sound files an audio player gets as they are, and which ones lead it by a redirect
 * to a copy. The setup lets a real ffmpeg write about twenty seconds of generated sound in several
 * formats and layouts. Each test then asks for one through `handleSchemeRequest`, with the headers
 * of a player that starts. For troubled files the tests go on to a piece of the copy, its length,
 * and its removal together with the media entry.
 */
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { getPlayableCopyPath } from '@main/converter/cache/derived-audio'
import { ffmpegAction } from '@main/converter/ffmpeg.action'
import { CONFIG } from '@main/core/config'
import { runMigrations } from '@main/core/database/migrate'
import { mediaAction } from '@main/library/media.action'
import { beforeAll, expect, test } from 'vitest'
import { seedMedia } from '../../../tests/support/library'
import { ffmpeg } from '../../../tests/support/librivox'
import { installFfmpeg } from '../../../tests/support/runtime'
import { handleSchemeRequest } from './custom-scheme'

const file = (name: string) => join(CONFIG.dirs.cacheDir, name)
/**
 * Both headers matter: `sendMediaFile` looks for trouble when the destination is audio or video
 * and the range starts at byte 0.
 */
const play = (address: string, range = 'bytes=0-') =>
  handleSchemeRequest(new Request(address, { headers: { range, 'sec-fetch-dest': 'audio' } }))

beforeAll(async () => {
  mkdirSync(CONFIG.dirs.cacheDir, { recursive: true })
  runMigrations()
  await installFfmpeg()
  // Each four seconds hold two of silence and two of noise, so an encoder with a variable bit rate
  // spends its bytes unevenly.
  const sound = ['-f', 'lavfi', '-i', "aevalsrc='0.5*random(0)*gt(mod(t,4),2)':d=20:s=44100"]
  await ffmpeg(...sound, '-b:a', '64k', file('even.mp3'))
  await ffmpeg(...sound, '-b:a', '32k', file('low.mp3'))
  await ffmpeg(...sound, '-q:a', '2', '-metadata', `title=${'x'.repeat(300)}`, file('uneven.mp3'))
  // With neither a Xing header nor a tag, nothing at the start tells how long this variable bit
  // rate file is.
  await ffmpeg(...sound, '-q:a', '2', '-write_xing', '0', '-id3v2_version', '0', file('bare.mp3'))
  await ffmpeg(...sound, file('frames.aac'))
  await ffmpeg(...sound, file('pages.ogg'))
  // Encodes each part by itself and glues the bytes together, headers included. Three parts of
  // 6.67 seconds make 20.01, which still passes as 20 below.
  const join = async (name: string, ...formats: string[][]) => {
    const path = (index: number) => file(`${index}-${name}`)
    for (const [index, format] of formats.entries()) await ffmpeg(...sound, '-t', '6.67', ...format, path(index))
    writeFileSync(file(name), Buffer.concat(formats.map((_, index) => readFileSync(path(index)))))
  }
  const [stereo, mono] = [
    ['-b:a', '64k'],
    ['-ac', '1', '-ar', '24000', '-b:a', '64k'],
  ]
  await join('adverts.mp3', stereo, mono, stereo)
  await join('joined.mp3', stereo, stereo, stereo)
  await join('songs.ogg', stereo, mono, stereo)
  // Cuts off the header of the first frame, so the stream starts in the middle of one.
  writeFileSync(file('radio.aac'), readFileSync(file('frames.aac')).subarray(20))
  await ffmpeg(...sound, file('talk.m4a'))
  await ffmpeg(...sound, file('voice.opus'))
  // The timestamps start at 90000 seconds, or 25 hours, although the sound lasts 20 seconds.
  await ffmpeg(...sound, '-output_ts_offset', '90000', file('station.opus'))
})

const TROUBLED = [
  'uneven.mp3',
  'bare.mp3',
  'joined.mp3',
  'adverts.mp3',
  'frames.aac',
  'radio.aac',
  'pages.ogg',
  'songs.ogg',
  'station.opus',
]

test.each(TROUBLED)('a player of %s gets a copy that it plays better, and that goes with its note', async (name) => {
  const { id } = seedMedia({ filePath: file(name) })
  const start = async () => (await play(`quillmere://media${file(name)}`)).headers.get('location') ?? ''
  // On a slow machine, the first players get the file itself.
  await expect.poll(start, { timeout: 60_000 }).toContain('?as=copy')
  const piece = await play(await start(), 'bytes=100-')
  expect([piece.status, piece.headers.get('content-type')]).toEqual([206, 'audio/x-matroska'])
  const copy = await getPlayableCopyPath(file(name))
  // With 0 digits, `toBeCloseTo` accepts less than half a second of difference.
  expect((await ffmpegAction.getMediaInfo(copy)).duration).toBeCloseTo(20, 0)
  expect((await ffmpegAction.getMediaInfo(file(name))).duration).toBeCloseTo(20, 0)
  await mediaAction.remove(id)
  expect(existsSync(copy)).toBe(false)
})

test.each(['even.mp3', 'low.mp3', 'talk.m4a', 'voice.opus'])('%s is played as it is', async (name) => {
  expect((await play(`quillmere://media${file(name)}`)).status).toBe(206)
})
