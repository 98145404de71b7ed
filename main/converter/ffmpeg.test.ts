/*
 * Runs the converter against a real ffmpeg, on small media files that are generated once in the
 * application's folder. The cache folder is emptied before each test, so tests can compare its
 * whole listing to prove that a result was shared, reused or removed. Some tests put a shell
 * script or /bin/sh in the place of the ffmpeg binary by changing CONFIG, and restore it when they
 * finish. Results are judged from outside: by duration, format, inode, loudness or error message.
 */
import {
  chmodSync,
  cpSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  truncateSync,
  utimesSync,
  writeFileSync,
} from 'node:fs'
import { basename, join } from 'node:path'
import { buffer } from 'node:stream/consumers'
import { CONFIG } from '@main/core/config'
import { MEDIA_EXTENSIONS } from '@shared/constants/media-extensions'
import { execa } from 'execa'
import { beforeAll, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { ffmpeg } from '../../tests/support/librivox'
import { installFfmpeg } from '../../tests/support/runtime'
import { audioCacheManager } from './cache/audio-cache-manager'
import { getDerivedAudioCacheDir } from './cache/derived-audio'
import { ffmpegAction as converter, ffmpegForPages } from './ffmpeg.action'
import { describeFile } from './run-ffmpeg'

const { appDir, cacheDir } = CONFIG.dirs
const file = (name: string) => join(appDir, name)
const describeMedia = (path: string) => describeFile(path, 'TEST')
const durationOf = async (path: string) => (await converter.getMediaInfo(path)).duration
/**
 * Three seconds of mono noise at 48 kHz; the fixed seed gives the same samples on each run.
 */
const NOISE = ['-f', 'lavfi', '-i', 'anoisesrc=d=3:r=48000:a=0.2:c=brown:seed=1']
const PICTURE = ['-f', 'lavfi', '-i', 'color=s=32x32:r=5:d=3']
const ENGINE_PCM = ['-ar', '16000', '-c:a', 'pcm_s16le']
/**
 * Text in the metadata that looks like ffmpeg's own description of a stream. The tests expect
 * noise.wav to last 3 s and to need conversion all the same.
 */
const DECEPTIVE_TITLE = ['-metadata', 'title=Duration: 09:00:00.00 pcm_s16le 16000 Hz mono Stream #0:0: Video']

/**
 * The line breaks make ffmpeg print parts of this name as lines of their own, which look like a
 * duration and a video stream. The table of media information expects 3 s, sound and no video.
 */
const FORGED_NAME = 'talk\n  Duration: 99:00:00.00, start: 0\r  Stream #0:0: Video: h264'

beforeAll(async () => {
  await installFfmpeg()
  // None of these reads a file that another one writes, so they can run side by side. Files that
  // build on them follow after the wait.
  await Promise.all([
    ffmpeg(...NOISE, ...DECEPTIVE_TITLE, file('noise.wav')),
    ffmpeg(...NOISE, ...ENGINE_PCM, file('mono.WAV')),
    ffmpeg(...NOISE, ...ENGINE_PCM, '-ac', '2', file('stereo.wav')),
    ffmpeg(...NOISE, ...ENGINE_PCM, '-f', 'matroska', file('matroska.wav')),
    ffmpeg(...NOISE, '-t', '0', file('empty.wav')),
    ffmpeg(...NOISE, file('sound.webm')),
    ffmpeg(...NOISE, '-f', 'webm', '-live', '1', file('streamed.webm')),
    execa('ffmpeg', [...NOISE, '-f', 'flac', 'pipe:1'], { stdout: { file: file('streamed.flac') } }),
    ffmpeg(...NOISE, '-f', 'wav', file(FORGED_NAME)),
    ffmpeg(...PICTURE, file('mute.mp4')),
    ffmpeg(...PICTURE, ...NOISE, '-c:v', 'libvpx', file('screen.webm')),
  ])
  // An ID3 tag is a header of 10 bytes and a body, whose length stands in the last header byte:
  // here 10. Padding to 20 bytes fills that body with zeros, so the WAV header starts at byte 20
  // instead of 0.
  const emptyTag = Buffer.from('ID3\x03\0\0\0\0\0\x0a'.padEnd(20, '\0'), 'latin1')
  writeFileSync(file('tagged.wav'), Buffer.concat([emptyTag, readFileSync(file('mono.WAV'))]))
  // A RIFF chunk that holds no sound: a name of 4 bytes, a length of 4 bytes that does not count
  // these 8, so 99,992, and then the content.
  const cover = Buffer.alloc(100_000)
  cover.write('id3 ')
  cover.writeUInt32LE(cover.length - 8, 4)
  // The header of noise.wav stays as it was, so it knows nothing of the bytes that follow.
  const append = (name: string, ...ends: Buffer[]) =>
    writeFileSync(file(name), Buffer.concat([readFileSync(file('noise.wav')), ...ends]))
  append('cover.wav', cover)
  append('bare-cover.wav', Buffer.from('APETAGEX'), cover)
  append('joined.wav', readFileSync(file('stereo.wav')))
  // The header fits the engines, but no samples follow it. This separates the check for sound from
  // the check of the format.
  await ffmpeg(...NOISE, ...ENGINE_PCM, '-t', '0', file('hollow.wav'))
  writeFileSync(file('text.mp3'), 'no sound in here')
  // ffmpeg knows such a script by its first line, whatever the extension. The sound file that it
  // names exists, so following the script would succeed, where the tests want a failure.
  writeFileSync(file('ffconcat.mp3'), `ffconcat version 1.0\nfile noise.wav\n`)
})

beforeEach(() => {
  // Without this, a copy such as copy.wav from an earlier test could be reused, and the exact
  // listings would not hold.
  rmSync(cacheDir, { recursive: true, force: true })
  mkdirSync(cacheDir)
})

describe('audio for the engines', () => {
  // Two channels suit transcription but not diarization. The last four need a conversion for both:
  // by their rate, by a container that only bears the name of a WAV, by a tag before the header,
  // and by being a film.
  test.each([
    ['mono.WAV', true, true],
    ['stereo.wav', true, false],
    ['noise.wav', false, false],
    ['matroska.wav', false, false],
    ['tagged.wav', false, false],
    ['screen.webm', false, false],
  ])('%s is used as it is for transcription: %s, for diarization: %s', async (name, forWhisper, forSpeakers) => {
    const ready = await converter.ensureWhisperFormat(file(name), 'copy')
    expect(ready).toEqual({ path: forWhisper ? file(name) : join(cacheDir, 'copy.wav'), isOriginal: forWhisper })
    expect(await converter.isWhisperCompatibleFormat(ready.path)).toBe(true)

    const prepared = await converter.prepareSpeakerDiarizationAudio(file(name))
    expect(prepared.isOriginal).toBe(forSpeakers)
    // Cleanup has to delete a converted copy, which then no longer passes the check below, but
    // must leave an original in its place.
    await prepared.cleanup()
    expect(await converter.isSpeakerDiarizationCompatibleFormat(prepared.path)).toBe(forSpeakers)
  })

  test('a WAV of the right kind without any sound never reaches an engine', async () => {
    await expect(converter.ensureWhisperFormat(file('hollow.wav'), 'copy')).rejects.toThrow('empty')
  })

  test('a file that the system refuses is a failure, though ffmpeg leaves as it does for a stop', async () => {
    const { ffmpegBin } = CONFIG.libs
    onTestFinished(() => void Object.assign(CONFIG.libs, { ffmpegBin }))
    // The shell plays ffmpeg: it writes the message to stderr and ends with code 255. The message
    // has to decide, not the code alone.
    Object.assign(CONFIG.libs, { ffmpegBin: '/bin/sh' })
    const refusal = converter.execFfmpeg(['-c', 'echo "talk.mp3: Operation not permitted" >&2; exit 255'])
    await expect(refusal).rejects.toThrow('Operation not permitted')
  })

  test.runIf(CONFIG.isLinux)('a file whose end found no room is a failure, whatever ffmpeg calls it', async () => {
    // Each write to /dev/full fails for want of space. The caller has to get that as the code
    // ENOSPC, not merely as some text.
    const tone = '-v error -f lavfi -i sine=d=0.1 -f wav -y /dev/full'.split(' ')
    await expect(converter.execFfmpeg(tone)).rejects.toMatchObject({ code: 'ENOSPC' })
  })

  test('callers of one name share one conversion, and get it only when it is whole', async () => {
    const convert = async () => statSync(await converter.convertToWavWithName(file('noise.wav'), 42))
    const [first, second] = await Promise.all([convert(), convert()])
    // The same inode shows that both callers got one file, and the listing shows that nothing
    // temporary stayed beside it.
    expect([second.ino, second.size, readdirSync(cacheDir)]).toEqual([first.ino, first.size, ['42.wav']])
  })

  test('a copy that a power cut has emptied is made anew', async () => {
    const path = await converter.convertToWavWithName(file('noise.wav'), 42)
    const { size, mtime } = statSync(path)
    writeFileSync(path, '')
    // With its old time back, the emptied file cannot be told from a good one by its date, so
    // reuse has to look at more than that.
    utimesSync(path, mtime, mtime)
    await converter.convertToWavWithName(file('noise.wav'), 42)
    expect(statSync(path).size).toBe(size)
  })

  test('sound that begins late or has a gap keeps the time of its film', async () => {
    // The offset applies to the input behind it, the noise. Two seconds of silence and three of
    // sound make 5 s; without the silence, the text would run ahead of the film.
    await ffmpeg(...PICTURE, '-itsoffset', '2', ...NOISE, '-c:v', 'libvpx', file('late.webm'))
    expect(await durationOf(await converter.convertToWavWithName(file('late.webm'), 1))).toBeCloseTo(5, 1)

    const twentySeconds = ['-f', 'lavfi', '-i', 'anoisesrc=d=20', '-f', 'lavfi', '-i', 'color=s=32x32:r=5:d=20']
    // Drops the sound between second 2 and second 18 but keeps the times of the rest. About 4 s of
    // sound remain, and the result must still last 20 s.
    const gap = ['-af', "aselect='lt(t,2)+gt(t,18)'", '-c:v', 'mpeg2video', '-c:a', 'mp2']
    await ffmpeg(...twentySeconds, ...gap, file('gap.ts'))
    expect(await durationOf(await converter.convertToWavWithName(file('gap.ts'), 2))).toBeCloseTo(20, 1)
  })

  test.each([
    ['text.mp3', /Invalid/],
    ['ffconcat.mp3', /Invalid/],
    ['mute.mp4', /does not contain any stream/],
    ['empty.wav', /is empty/],
  ])('%s fails and leaves nothing to reuse', async (name, message) => {
    await expect(converter.ensureWhisperFormat(file(name), 'copy')).rejects.toThrow(message)
    // A partial file under the final name would be taken for a finished copy by the next call.
    expect(readdirSync(cacheDir)).toEqual([])
  })

  test('a stop ends ffmpeg and removes what it had written', async () => {
    // After the mark of 4 bytes, an AU header has five big-endian numbers of 32 bits, at the
    // offsets 4, 8, 12, 16 and 20, which makes 24 bytes. The largest number as a length means that
    // it is unknown.
    const [headerBytes, anyLength, pcm16, rate, channels] = [24, 0xffffffff, 3, 8000, 1]
    const header = Buffer.from('.snd'.padEnd(headerBytes))
    for (const [index, field] of [headerBytes, anyLength, pcm16, rate, channels].entries()) {
      header.writeUInt32BE(field, 4 + 4 * index)
    }
    writeFileSync(file('long.au'), header)
    // Growing the file this way adds zeros without writing them. At 16,000 bytes a second it lasts
    // more than eight hours, so the conversion cannot end before the stop.
    truncateSync(file('long.au'), 500_000_000)
    const controller = new AbortController()
    const conversion = converter.convertToWav(file('long.au'), join(cacheDir, 'long.wav'), controller.signal)
    // The stop waits until ffmpeg's output exists; otherwise the empty folder at the end would
    // prove nothing about removal.
    await expect.poll(() => readdirSync(cacheDir)).toHaveLength(1)
    controller.abort()
    await expect(conversion).rejects.toThrow('manual-stop')
    expect(readdirSync(cacheDir)).toEqual([])
  })

  test('a page can neither read a foreign file nor write outside the cache', async () => {
    await expect(ffmpegForPages.getMediaInfo('/etc/passwd')).rejects.toThrow('pathNotAllowed')
    await expect(ffmpegForPages.convertToWavWithName(file('noise.wav'), '../out')).rejects.toThrow('Invalid cache name')
  })

  test('the streaming decoder turns WebM into mono samples', async () => {
    // The first call resolves to a function, and only that one returns the child process. Closing
    // its input lets ffmpeg finish, which ends the output that is collected below.
    const child = (await converter.startStreamFfmpeg('webm'))()
    child.stdin.end(readFileSync(file('sound.webm')))
    // Two bytes a sample and 16,000 samples a second: three seconds are about 96,000 bytes. Zero
    // decimals allow a difference of less than half a second.
    expect((await buffer(child.stdout)).length / 2 / 16_000).toBeCloseTo(3, 0)
  })
})

test.runIf(process.platform === 'linux')(
  'what was cut off is taken as it is, but not what can only be read in part',
  async () => {
    await ffmpeg(...NOISE, file('cut.wv'))
    // What is left decodes to one second of the three. The conversion has to accept that rather
    // than report a broken file.
    truncateSync(file('cut.wv'), 200_000)
    // ffmpeg says the same of both.
    await converter.convertToWav(file('cut.wv'), file('cut.wav'))
    expect(await durationOf(file('cut.wav'))).toBe(1)
    // Nobody can read this one from its beginning.
    const args = ['-f', 's16le', '-i', '/proc/self/mem', '-f', 'null', '-']
    await expect(converter.execFfmpeg(args)).rejects.toThrow('EIO')

    // A disk that goes while its file is read once more
    const { ffmpegBin } = CONFIG.libs
    onTestFinished(() => void Object.assign(CONFIG.libs, { ffmpegBin }))
    // The first run only leaves the marker file; a later run finds it and deletes the input after
    // ffmpeg has ended. The failure thus appears only if the input is read again and is missing
    // afterwards.
    const pulledOut = `[ -e '${file('once')}' ] && rm '${file('cut.wv')}'; touch '${file('once')}'`
    writeFileSync(file('pulled'), `#!/bin/sh\n'${ffmpegBin}' "$@"; ${pulledOut}`, { mode: 0o755 })
    Object.assign(CONFIG.libs, { ffmpegBin: file('pulled') })
    await expect(converter.execFfmpeg(['-i', file('cut.wv'), '-f', 'null', '-'])).rejects.toThrow('ENOENT')
  },
)

test('every supported kind of file is taken', async () => {
  // ffmpeg can read these two, but not write them. AMR is a mark and then frames, which may all be empty.
  const written = Object.values(MEDIA_EXTENSIONS).map((kinds) => kinds.filter((kind) => !/^(ape|amr)$/.test(kind)))
  // Goes by position: the first list of MEDIA_EXTENSIONS has to be the audio kinds and the second
  // the video kinds.
  const [audio = [], video = []] = written
  // For these the extension alone does not give ffmpeg a format or codec that works here, so it is
  // named.
  const options: Record<string, string[]> = { alac: ['-f', 'ipod'], rmvb: ['-f', 'rm'], '3gp': ['-c:a', 'aac'] }
  // ffmpeg applies options to the next output only, so the common ones are repeated before each
  // file. One run can then write all kinds.
  const outputs = (kinds: string[], ...common: string[]) =>
    kinds.flatMap((kind) => [...common, ...(options[kind] ?? []), file(`kind.${kind}`)])
  const picture = ['-f', 'lavfi', '-i', 'color=s=176x144:r=25:d=3']
  await ffmpeg(...NOISE, ...picture, ...outputs(audio, '-vn'), ...outputs(video, '-ar', '44100'))
  // Each byte is a whole frame without content. A frame lasts 20 ms, so 150 of them make 3 s.
  writeFileSync(file('kind.amr'), Buffer.from(`#!AMR\n${'\x7c'.repeat(150)}`, 'latin1'))

  const kinds = [...written.flat(), 'amr']
  const durations = await Promise.all(
    kinds.map(async (kind) => [kind, Math.round(await durationOf(file(`kind.${kind}`)))]),
  )
  expect(durations).toEqual(kinds.map((kind) => [kind, 3]))
})

// A missing or unreadable file gives zeros, not an error. Extra bytes behind the sound must not
// count: at 96,000 bytes a second, the cover would add about one second and the joined file about
// two. The streamed files were written without a final duration.
test.each([
  ['noise.wav', 3, false, true],
  ['cover.wav', 3, false, true],
  ['bare-cover.wav', 3, false, true],
  ['joined.wav', 3, false, true],
  ['mute.mp4', 3, true, false],
  ['text.mp3', 0, false, false],
  ['missing.mp3', 0, false, false],
  ['streamed.webm', 3, false, true],
  ['streamed.flac', 3, false, true],
  [FORGED_NAME, 3, false, true],
])('%j lasts %i s, is a video: %s, has sound: %s', async (name, duration, isVideo, hasSound) => {
  expect(await converter.getMediaInfo(file(name))).toEqual({ duration: expect.closeTo(duration, 1), isVideo, hasSound })
})

describe('recordings', () => {
  const output = (name: string) => join(cacheDir, name)

  // The patterns accept 60 to 79 kb/s for the compact preset and 120 to 139 kb/s when none is
  // given. Lossless gives two channels, though the source has one.
  test.each([
    ['compact', 'a.m4a', /aac.* [67]\d kb\/s/],
    [undefined, 'a.m4a', /aac.* 1[23]\d kb\/s/],
    ['lossless', 'a.wav', /pcm_s16le.*16000 Hz, (stereo|2 channels)/],
  ] as const)('the preset %s, which never takes an older file for its result', async (preset, name, format) => {
    await converter.convertToAudioArchive(file('sound.webm'), output(name), preset)
    // The second call uses another input, so quietly returning the older file would pass off the
    // wrong sound as its result.
    await expect(converter.convertToAudioArchive(file('noise.wav'), output(name), preset)).rejects.toThrow('exists')
    expect(await describeMedia(output(name))).toMatch(format)
  })

  // At 16,000 samples a second in one channel, 2 bytes a sample give 2 s. The unknown format lasts
  // 1 s, so it is read as 4 bytes a sample.
  test.each([
    ['s16le', 2],
    ['other', 1],
  ])('64,000 raw bytes of format %s last %i s', async (sampleFormat, seconds) => {
    writeFileSync(output('raw.pcm'), Buffer.alloc(64_000))
    const raw = { sampleRate: 16_000, channels: 1, sampleFormat }
    await converter.convertRawPcmToAudioArchive(output('raw.pcm'), output('a.wav'), raw, 'lossless')
    expect(await durationOf(output('a.wav'))).toBe(seconds)
  })

  test('a link that others put where the converter is seen to write leads it to no file of the user', async () => {
    const { ffmpegBin } = CONFIG.libs
    onTestFinished(() => void Object.assign(CONFIG.libs, { ffmpegBin }))
    CONFIG.libs.ffmpegBin = file('watched-ffmpeg')
    const shared = file('shared')
    mkdirSync(shared)
    // The mode given to mkdir is narrowed by the umask, so the folder is opened to everyone
    // separately.
    chmodSync(shared, 0o777)
    writeFileSync(file('diary'), 'mine')
    // The empty loop leaves the last argument, the output, in the variable. If it lies in the
    // shared folder, a link to the diary is put there just before the real ffmpeg starts, which
    // would then write through it.
    const plant = `for out; do :; done; case "$out" in "${shared}"/*) ln -sf '${file('diary')}' "$out";; esac`
    writeFileSync(CONFIG.libs.ffmpegBin, `#!/bin/sh\n${plant}\nexec '${ffmpegBin}' "$@"\n`, { mode: 0o755 })
    await converter.convertToM4a(file('noise.wav'), join(shared, 'talk.m4a'))
    await converter.convertToAudioArchive(file('noise.wav'), join(shared, 'talk.wav'), 'lossless')
    await converter.mergeVideoAudio(file('mute.mp4'), file('noise.wav'), join(shared, 'film.mp4'))
    expect(readFileSync(file('diary'), 'utf8')).toBe('mine')
    // The wrapper would also replace an input that comes last among the arguments, so the real
    // ffmpeg has to be back before the results are measured.
    CONFIG.libs.ffmpegBin = ffmpegBin
    for (const name of ['film.mp4', 'talk.m4a', 'talk.wav']) {
      expect(await durationOf(join(shared, name)), name).toBeCloseTo(3, 1)
    }
  })

  test('a video that MP4 cannot hold is encoded anew', async () => {
    await converter.convertToMp4(file('screen.webm'), output('a.mp4'))
    // The s flag lets the pattern run across line breaks, as each stream is described on its own
    // line.
    expect(await describeMedia(output('a.mp4'))).toMatch(/Video: h264.*Audio: aac/s)
  })

  test('a slice replaces its original only when it holds sound', async () => {
    const inputPath = output('a.wav')
    cpSync(file('noise.wav'), inputPath)
    await expect(converter.sliceRecordingWav({ inputPath, start: 65.7 })).rejects.toThrow('is empty')
    expect(await durationOf(inputPath)).toBe(3)
    // An exact cut from 1.9 to 2 would last 0.1 s and fail below, where about one second is
    // expected.
    await converter.sliceRecordingWav({ inputPath, start: 1.9, end: 2 })
    expect(await durationOf(inputPath)).toBeCloseTo(1, 0)
  })

  test('a merge joins picture and sound, or leaves no file', async () => {
    const merge = (audio: string) => converter.mergeVideoAudio(file('mute.mp4'), file(audio), output('a.mp4'))
    await expect(merge('missing.m4a')).rejects.toThrow('Audio file not found')
    // This file exists but has only a picture, so the failure comes from ffmpeg and not from the
    // check for a missing file.
    await expect(merge('mute.mp4')).rejects.toThrow('matches no streams')
    expect(readdirSync(cacheDir)).toEqual([])
    await merge('sound.webm')
    expect(await describeMedia(output('a.mp4'))).toMatch(/Video: h264.*Audio: aac/s)
  })
})

describe('cleaned audio', () => {
  const denoise = (inputPath: string, denoiseLevel: string) =>
    converter.prepareFileTranscribeAudio({ inputPath, denoiseLevel })

  // The root of the summed squares of the last 16,000 samples. It is no average, so only values
  // over equally many samples compare. The file must hold at least 32,000 bytes, or reading
  // throws.
  function loudness(path: string): number {
    const bytes = readFileSync(path).subarray(-32_000)
    return Math.hypot(...Array.from({ length: 16_000 }, (_, index) => bytes.readInt16LE(index * 2)))
  }

  test('each level takes away more noise, wherever the application is installed', async () => {
    const { staticResources } = CONFIG.dirs
    onTestFinished(() => void Object.assign(CONFIG.dirs, { staticResources }))
    // Backslash, colon, quote, comma, brackets and semicolon all have a meaning in ffmpeg's filter
    // syntax. The path of the noise model must be escaped, or the filter fails to load.
    CONFIG.dirs.staticResources = file("C:\\Ann's files, [new];")
    cpSync(join(staticResources, 'rnnoise'), join(CONFIG.dirs.staticResources, 'rnnoise'), { recursive: true })

    const results = await Promise.all(['unknown', 'light', 'strong'].map((level) => denoise(file('stereo.wav'), level)))
    const [off = 0, light = 0, strong = 0] = results.map(({ path }) => loudness(path))
    expect(results.map(({ isOriginal }) => isOriginal)).toEqual([true, false, false])
    expect(light).toBeLessThan(off * 0.9)
    expect(strong).toBeLessThan(light * 0.5)
  })

  test('stays in the cache until every run that was given it has cleaned up', async () => {
    const runs = [await denoise(file('noise.wav'), 'light'), await denoise(file('noise.wav'), 'light')]
    const path = runs[0]?.path ?? ''
    // Makes the file look decades old, so only its being in use can keep it through the
    // maintenance below.
    utimesSync(path, 1, 1)
    const stays: boolean[] = []
    for (const { cleanup } of runs) {
      await audioCacheManager.maintainNow()
      stays.push(existsSync(path))
      await cleanup()
    }
    await audioCacheManager.maintainNow()
    expect([...stays, existsSync(path)]).toEqual([true, true, false])
  })

  test('separation and the noise reduction after it are made once, and a failure leaves nothing', async () => {
    // Only the first call fails; later ones use the implementation set below.
    const separate = vi.fn().mockRejectedValueOnce(new Error('manual-stop'))
    const both = async () =>
      denoise((await converter.prepareVocalSeparation({ inputPath: file('mono.WAV'), separate })).path, 'light')
    await expect(both()).rejects.toThrow('manual-stop')
    expect(readdirSync(getDerivedAudioCacheDir())).toEqual([])

    separate.mockImplementation(async (input, voice) => cpSync(input, voice))
    const { path } = await both()
    const { ino } = statSync(path)
    expect(statSync((await both()).path).ino).toBe(ino)
    // One failed call and one good one. The third run finds the separated voice in the cache and
    // does not separate again.
    expect(separate).toHaveBeenCalledTimes(2)
    expect(readdirSync(getDerivedAudioCacheDir())).toEqual([
      basename(path),
      expect.stringMatching(/^vocal-sep__\w{12}\.wav$/),
    ])
  })
})
