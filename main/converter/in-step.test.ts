/*
 * Checks that converted sound stays in step with what a player would play. Each case builds a
 * media file with difficult timing or tracks, mostly silence with one beep at a known moment, and
 * converts it with convertInStep. The position of the first loud sample in the WAV then shows
 * whether time was lost, added or taken from the wrong track. A last test covers stopping and a
 * full disk.
 */
import { existsSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { beforeAll, expect, test } from 'vitest'
import { ffmpeg } from '../../tests/support/librivox'
import { installFfmpeg } from '../../tests/support/runtime'
import { convertInStep } from './in-step'
import { WHISPER_TRANSCRIBE_FFMPEG } from './presets'

const file = (name: string) => join(CONFIG.dirs.appDir, name)
const PICTURE = ['-f', 'lavfi', '-i', 'color=s=64x48:r=25:d=14']
const MPEG = ['-c:v', 'mpeg2video', '-c:a', 'mp2']
/** Five seconds of sound. */
const beepAt = (second: number) => {
  // The beep lasts half a second at half of full scale. The quotes keep the commas of the
  // expression from ending the filter.
  const beep = `aevalsrc='0.5*sin(3000*t)*between(t,${second},${second + 0.5})':d=5:s=48000`
  return ['-f', 'lavfi', '-i', beep]
}
/**
 * The beep would come at second 9, but the sound ends at 5, so nothing is heard.
 */
const SILENCE = beepAt(9)
/**
 * The beep at second 1 or 3 tells which of the two tracks was converted.
 */
const TWO_TRACKS = [...PICTURE, ...beepAt(1), ...beepAt(3), '-map', '0', '-map', '1', '-map', '2']

/** Puts pieces behind each other as they are, each with the times and the header that it had alone. */
async function append(name: string, ...pieces: string[][]): Promise<void> {
  // The number goes in front, so the extension still chooses the container of each piece.
  const path = (index: number) => file(`${index}-${name}`)
  for (const [index, piece] of pieces.entries()) await ffmpeg(...piece, path(index))
  writeFileSync(file(name), Buffer.concat(pieces.map((_, index) => readFileSync(path(index)))))
}

async function makeAdverts(name: string): Promise<void> {
  // Two silent pieces of 5 s and a beep after one more second put it at 11. Copying the joined
  // sound into the film keeps the change of channels.
  await append('adverts.ac3', [...SILENCE, '-ac', '2'], [...SILENCE, '-ac', '6'], [...beepAt(1), '-ac', '2'])
  await ffmpeg(...PICTURE, '-i', file('adverts.ac3'), '-c:v', 'mpeg2video', '-c:a', 'copy', file(name))
}

/** Films of five seconds, some without sound. */
const joinFilms = (...sounds: string[][]) => {
  // An empty sound gives a film without any audio track. The limit of 5 s cuts the picture, which
  // would last 14.
  const film = (sound: string[]) => [...PICTURE, ...sound, '-t', '5', '-c:v', 'mpeg2video', '-c:a', 'ac3']
  return (name: string) => append(name, ...sounds.map(film))
}

/** Behind each of fifty takes, its clock is a moment ahead of its sound. */
async function joinTakes(name: string): Promise<void> {
  // A frame of AC-3 holds 1,536 samples, or 32 ms at 48 kHz. A take of 1.24 s fills 39 frames, or
  // 1.248 s, so fifty takes last 62.4 s and the beep comes at 63.4.
  const film = (sound: string[]) => [...PICTURE, ...sound, '-t', '1.24', '-c:v', 'mpeg2video', '-c:a', 'ac3']
  await append(name, film(SILENCE), film(beepAt(1)))
  const [take, last] = [readFileSync(file(`0-${name}`)), readFileSync(file(`1-${name}`))]
  writeFileSync(file(name), Buffer.concat([...Array<Buffer>(50).fill(take), last]))
}

/** One time of the clock is a minute and a half ahead. */
async function joinWithWrongClock(name: string): Promise<void> {
  await joinFilms(SILENCE, SILENCE, beepAt(1))(name)
  const bytes = readFileSync(file(name))
  // A transport stream consists of packets of 188 bytes. The search stops at one that has an
  // adaptation field with nothing but the clock flag set.
  const [packetBytes, tellsClock] = [188, 0x10]
  let packet = 100 * packetBytes
  while (bytes.readUInt8(packet + 3) < 0x20 || bytes.readUInt8(packet + 5) !== tellsClock) packet += packetBytes
  // Sets bit 23 of a clock that counts 90,000 a second: 8,388,608 / 90,000 is about 93 s.
  bytes[packet + 7] = 0x40
  writeFileSync(file(name), bytes)
}

/** Its first piece has lost two seconds, but kept its clock. */
async function joinCut(name: string): Promise<void> {
  await ffmpeg(...SILENCE, file('whole.flac'))
  // Three seconds of sound remain, but FLAC frames carry their own position. The next piece
  // therefore starts at 5 and its beep is due at 6, not at 4.
  await append(name, ['-ss', '2', '-i', file('whole.flac'), '-c', 'copy'], beepAt(1))
}

async function makeDamaged(name: string): Promise<void> {
  await ffmpeg(...beepAt(3), file('whole.mp2'))
  // An amount of 1 spoils practically every byte, and 1e9 next to none. A frame of MP2 lasts 24
  // ms, so 84 frames are about two seconds.
  await ffmpeg('-i', file('whole.mp2'), '-c', 'copy', '-bsf:a', 'noise=amount=if(lt(n\\,84)\\,1\\,1e9)', file(name))
}

const makePodcast = (name: string) => append(name, SILENCE, [...SILENCE, '-ac', '1', '-ar', '24000'], beepAt(1))

/** Each packet of the quick ones holds several frames. */
const raiseRate = (name: string) =>
  append(
    name,
    [...SILENCE, '-c:a', 'aac', '-ar', '24000'],
    ...[SILENCE, beepAt(1)].map((sound) => [...sound, '-c:a', 'aac']),
  )

/** Its recorder lost the power, and had told the length of the first second. What follows is a few kilobytes. */
async function makeUnfinished(name: string): Promise<void> {
  await ffmpeg(...beepAt(3), '-ar', '8000', file(name))
  const bytes = readFileSync(file(name))
  // One second at 8,000 samples of 2 bytes. Both the size of the file and that of the data are set
  // to it, so the beep at 3 lies beyond what the header tells.
  const second = 8000 * 2
  bytes.writeUInt32LE(second, 4)
  bytes.writeUInt32LE(second, bytes.indexOf('data') + 4)
  writeFileSync(file(name), bytes)
}

/** Ready for more than 4 GB, a recorder tells its sizes elsewhere, and here it had not come to that. */
async function makeUnfinishedLarge(name: string): Promise<void> {
  await ffmpeg(...beepAt(3), '-rf64', 'always', file(name))
  // These 24 bytes are the three sizes of 64 bits in the ds64 chunk: file, data and sample count.
  writeFileSync(file(name), readFileSync(file(name)).fill(0, 20, 44))
}

function firstBeep(wav: Buffer): number {
  // The samples start behind the chunk's name and length, 4 bytes each. Two channels of 16 bits at
  // 16 kHz make 64,000 bytes a second.
  const [start, bytesASecond] = [wav.indexOf('data') + 8, 16_000 * 4]
  for (let offset = start; offset < wav.length; offset += 4) {
    if (Math.abs(wav.readInt16LE(offset)) > 2000) return (offset - start) / bytesASecond
  }
  // Without a beep the result is no number, and the comparison in the test fails as it should.
  return Number.NaN
}

beforeAll(installFfmpeg)

// The number is the second at which the beep is due. Sound that starts 8 s behind the picture
// gives 8 + 1 = 9, but a picture that starts behind the sound adds nothing.
test.each<[what: string, name: string, seconds: number, recipe: string[] | ((name: string) => Promise<void>)]>([
  ['whose adverts have other channels', 'adverts.ts', 11, makeAdverts],
  ['whose adverts have another rate', 'podcast.mp3', 11, makePodcast],
  ['whose sound has a higher rate behind an advert', 'higher.ts', 11, raiseRate],
  ['whose songs have another rate', 'radio.ogg', 11, makePodcast],
  ['that was joined from several', 'joined.ts', 11, (name) => append(name, SILENCE, SILENCE, beepAt(1))],
  ['that was joined from several films', 'films.ts', 11, joinFilms(SILENCE, SILENCE, beepAt(1))],
  ['that was joined from films, one of them silent', 'silent.ts', 11, joinFilms(SILENCE, [], beepAt(1))],
  ['whose first film is silent', 'first.m2ts', 11, joinFilms([], SILENCE, beepAt(1))],
  [
    'that was joined behind a late sound',
    'behind.ts',
    11,
    joinFilms(SILENCE, ['-itsoffset', '2', ...SILENCE], beepAt(1)),
  ],
  ['that was joined from many short takes', 'takes.ts', 63.4, joinTakes],
  ['that was joined, and whose clock is damaged', 'wrong.ts', 11, joinWithWrongClock],
  ['that was joined behind a part of another', 'cut.flac', 6, joinCut],
  ['whose recorder lost its power', 'unfinished.wav', 3, makeUnfinished],
  ['whose recorder lost its power, and was ready for more', 'large.wav', 3, makeUnfinishedLarge],
  ['whose picture begins late', 'radio.ts', 1, ['-itsoffset', '8', ...PICTURE, ...beepAt(1), ...MPEG]],
  ['whose clock counts parts of a microsecond', 'clock.ts', 1, [...beepAt(1), '-output_ts_offset', '0.34335']],
  ['whose first two seconds are damaged', 'damaged.ts', 3, makeDamaged],
  ['whose sound begins late', 'late.ts', 9, [...PICTURE, '-itsoffset', '8', ...beepAt(1), ...MPEG]],
  ['whose sound begins late', 'late.mpg', 9, [...PICTURE, '-itsoffset', '8', ...beepAt(1), ...MPEG]],
  ['whose clock begins late', 'clock.mkv', 7, [...PICTURE, ...beepAt(1), '-output_ts_offset', '6']],
  ['whose second track has more channels', 'languages.mkv', 1, [...TWO_TRACKS, '-ac:a:1', '6']],
  ['whose first track no player knows', 'cinema.mkv', 3, [...TWO_TRACKS, '-c:a:0', 'ac3', '-c:a:1', 'aac']],
  [
    'whose first track is switched off',
    'switched.mp4',
    3,
    [...TWO_TRACKS, '-disposition:a:0', '0', '-disposition:a:1', 'default'],
  ],
])('a file %s is heard as players play it: %s', async (_what, name, seconds, recipe) => {
  // A list is the arguments of a single ffmpeg run; a function builds the file itself.
  await (Array.isArray(recipe) ? ffmpeg(...recipe, file(name)) : recipe(name))
  const wav = file(`${name}.wav`)
  await convertInStep(file(name), wav, WHISPER_TRANSCRIBE_FFMPEG)
  expect(Math.abs(firstBeep(readFileSync(wav)) - seconds)).toBeLessThan(0.2)
})

test('a film that is stopped, or for which there is no room, ends with the reason', async () => {
  await ffmpeg('-f', 'lavfi', '-i', 'anullsrc=r=48000:d=1800', '-c:a', 'flac', file('long.mkv'))
  const convert = (output: string, signal?: AbortSignal) =>
    convertInStep(file('long.mkv'), file(output), WHISPER_TRANSCRIBE_FFMPEG, signal)
  // The link sends the output to a device on which each write fails for lack of space.
  symlinkSync('/dev/full', file('full.wav'))
  await expect(convert('full.wav')).rejects.toThrow('No space left')

  const controller = new AbortController()
  const conversion = convert('stopped.wav', controller.signal)
  // Waits until the output exists, so that the stop meets a running conversion.
  await expect.poll(() => existsSync(file('stopped.wav'))).toBe(true)
  controller.abort()
  await expect(conversion).rejects.toThrow('manual-stop')
})
