/*
 * Takes links from a local media site the whole way: they are added as tasks, downloaded with
 * yt-dlp and transcribed, and the words heard are compared with the text that was spoken. The
 * tests share one site and one download folder, set up once before them, so a test that changes
 * the settings or the rights of the folder puts them back. Order matters too: the first test
 * counts the files in the folder and needs it to be empty when it starts.
 */
import { once } from 'node:events'
import { chmod, readdir, readFile, symlink, utimes, writeFile } from 'node:fs/promises'
import { createServer } from 'node:http'
import { connect } from 'node:net'
import { basename, join } from 'node:path'
import { ffmpegAction } from '@main/converter/ffmpeg.action'
import { LinkDefaultDownloadFormat } from '@shared/types/download-config'
import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { ffmpeg, recordSpeech, SENTENCES, wordErrorRate } from '../../tests/support/librivox'
import { addLinks, installLinkEngine, startDownload, wordsOf } from '../../tests/support/link-engine'
import { ENGLISH, GERMAN, MediaSite, SPEECH } from '../../tests/support/media-site'
import { recordEvents } from '../../tests/support/ml-engine'
import { listProcesses } from '../../tests/support/processes'
import { generateFilename } from './file-names'
import { linkTranscriptionAction as links } from './link-transcription.action'

vi.mock('@platform', () => import('@platform/testing'))

/**
 * Speech recognition is not exact: fewer than 20 wrong, missing or added words per 100 spoken will
 * pass.
 */
const MISHEARD = 0.2
/**
 * Each piece could lead a file name astray: %(id)s is a field in yt-dlp's name templates, $HOME a
 * shell variable, and 100 characters of three bytes make 300, more than the 255 that common file
 * systems allow in a name.
 */
const ODD_TITLE = `100% of $HOME %(id)s ${'字'.repeat(100)}`

let site: MediaSite
let downloads: string
let streams: Awaited<ReturnType<MediaSite['addStreams']>>

beforeAll(async () => {
  site = await MediaSite.start()
  downloads = await installLinkEngine()
  await site.addVideo()
  streams = await site.addStreams()
})
afterAll(() => site.stop())

test('a file, a page with a video, a feed of two and a stream each give their words', async () => {
  const events = recordEvents()
  const [mp3, mp4, page, feed] = await addLinks(
    site.url('speech.mp3'),
    site.url('speech.mp4'),
    site.videoPage('odd.html', ODD_TITLE, 'speech.mp4'),
    site.feed('feed.xml', 'speech.mp3', 'silence.mp3'),
  )
  const tasks = [mp3!, mp4!, page!, feed!]
  expect(tasks.map(({ recognition }) => recognition?.platform)).toEqual(Array(4).fill('127.0.0.1'))
  await Promise.all(tasks.map((task) => startDownload(task)))
  // The second entry of the feed is silent, so its task has to give the words of the first.
  for (const task of tasks) expect(wordErrorRate(await wordsOf(task), SPEECH)).toBeLessThan(MISHEARD)
  // Byte for byte: the file is kept as the site served it, without a conversion.
  expect(await readFile(mp3!.downloadedFilePath!)).toEqual(await readFile(site.path('speech.mp3')))
  expect(await readFile(page!.downloadedFilePath!)).toEqual(await readFile(site.path('speech.mp4')))
  // The title steers the file nowhere else, and nothing else was downloaded.
  expect(basename(page!.downloadedFilePath!)).toMatch(/^100%-of-HOME-%\(id\)s-字+-[0-9a-f]{8}-f[0-9a-f]{6}\.mp4$/)
  expect(await readdir(downloads)).toHaveLength(4)
  expect(events('link-transcription.download.progress').at(-1)).toMatchObject({ progress: { percentage: 100 } })
})

test('a recording that ends in silence is as long as its file', async () => {
  const file = await recordSpeech(site.path('quiet-end.mp3'), [SENTENCES[1], 20])
  const [task] = await addLinks(site.url('quiet-end.mp3'))
  await startDownload(task!)
  await wordsOf(task!)
  const { duration } = await ffmpegAction.getMediaInfo(file)
  // A length taken from the last word heard would leave out the silence. Fractions are cut off, so
  // 31.8 counts as 31.
  expect(task!.recognition?.duration).toBe(Math.floor(duration))
})

test('of a stream in two languages, the chosen one is heard, with the picture or without', async () => {
  // Has to lie there before the downloads start. The time set below, 1970, makes it look long
  // abandoned, and the last check expects it gone.
  const leftByCrash = join(downloads, '.partial-0123456789ab.mp4')
  await writeFile(leftByCrash, 'half a film')
  await utimes(leftByCrash, 0, 0)
  const [hls, dash] = await addLinks(streams.hls, streams.dash)
  // The helper picks a single format. The second link needs two, a picture and its separate sound,
  // so it goes to the action directly.
  await Promise.all([
    startDownload(hls!, ({ audioLanguage }) => audioLanguage === 'de'),
    links.startDownload(dash!.id, {
      ...dash!.recognition!.formats!.find(({ hasVideo }) => hasVideo)!,
      selectedAudioFormat: dash!.recognition!.formats!.find(({ audioLanguage }) => audioLanguage === 'en')!,
    }),
  ])
  expect(wordErrorRate(await wordsOf(hls!), GERMAN)).toBeLessThan(MISHEARD)
  expect(wordErrorRate(await wordsOf(dash!), ENGLISH)).toBeLessThan(MISHEARD)
  expect(await ffmpegAction.getMediaInfo(dash!.downloadedFilePath!)).toMatchObject({ isVideo: true })
  // Catches separate halves that were not cleared away after joining, unfinished files, and the
  // planted one, whose name contains ".part" as well.
  const left = (await readdir(downloads)).filter((name) => /_(video|audio)\.|\.part/.test(name))
  expect(left).toEqual([])
})

test.each(['mpegts', 'fmp4'])('a stream in %s whose sound goes on in another format is heard whole', async (type) => {
  const list = ['#EXTM3U', '#EXT-X-TARGETDURATION:20']
  for (const [index, rate] of ['44100', '22050'].entries()) {
    const name = `${type}${index}`
    const parts = ['-f', 'hls', '-hls_time', '20', '-hls_playlist_type', 'vod', '-hls_segment_type', type]
    // Each half names its own first segment file, or the second encoding would overwrite that of
    // the first.
    const beginning = ['-hls_fmp4_init_filename', `${name}.mp4`, site.path(`${name}.m3u8`)]
    await ffmpeg('-i', SENTENCES[index + 1]!.path, '-c:a', 'aac', '-ar', rate, ...parts, ...beginning)
    // Keeps only segments and their map lines. The header would come twice, and the end mark of
    // the first half would cut off the second.
    const listed = (await readFile(site.path(`${name}.m3u8`), 'utf8')).match(/^(#EXTINF|#EXT-X-MAP|[^#]).*/gm)!
    // Announces the change of sample rate, so it stands between the halves and not before the
    // first.
    list.push(...(index > 0 ? ['#EXT-X-DISCONTINUITY'] : []), ...listed)
  }
  // Without the end mark the list would count as a live broadcast that is still growing.
  const [task] = await addLinks(site.page(`${type}.m3u8`, [...list, '#EXT-X-ENDLIST'].join('\n')))
  await startDownload(task!)
  expect(wordErrorRate(await wordsOf(task!), SPEECH)).toBeLessThan(MISHEARD)
})

test('where others may write too, a link that they planted leads no download to a file of the user', async () => {
  await chmod(downloads, 0o777)
  // Runs after a failure too, so later tests find the usual rights.
  onTestFinished(() => chmod(downloads, 0o755))
  const diary = site.path('diary')
  await writeFile(diary, 'mine')
  const [talk] = await addLinks(site.url('speech.mp3'))
  const format = talk!.recognition!.formats![0]!
  const name = generateFilename({ ...talk!, selectedFormat: format }, format.ext, format.formatId)
  // yt-dlp writes to the final name plus ".part" until it is done. If it followed this link, the
  // recording would end up in the diary.
  await symlink(diary, join(downloads, `${name}.part`))
  const before = await readdir(downloads)
  // Recorded only from here, and the list below must match in length, so exactly one start is
  // allowed.
  const events = recordEvents()
  await startDownload(talk!)
  expect(events('link-transcription.download.start')).toMatchObject([{ filepath: join(downloads, name) }])
  expect(await readFile(diary, 'utf8')).toBe('mine')
  expect(talk!.downloadedFilePath).toBe(join(downloads, name))
  expect(await readFile(talk!.downloadedFilePath!)).toEqual(await readFile(site.path('speech.mp3')))
  // The planted link is part of the earlier listing: it stays, and the finished file is all that
  // is added.
  expect((await readdir(downloads)).sort()).toEqual([...before, name].sort())
})

test('with "audio-only", the sound comes without a list of formats', async () => {
  await links.updateDownloadConfig({ defaultDownloadFormat: LinkDefaultDownloadFormat.AudioOnly })
  const tasks = await addLinks(site.url('speech.mp3'), streams.hls)
  // Both links have been recognized by now, and the tests after this one choose their formats
  // themselves.
  await links.updateDownloadConfig({ defaultDownloadFormat: LinkDefaultDownloadFormat.Manual })
  expect(tasks.map(({ selectedFormat }) => selectedFormat?.ext)).toEqual(['mp3', 'mp4'])
  // Whoever wants to choose after all can.
  expect(tasks[1]!.recognition?.formats).toBeUndefined()
  // Two requests at once: the second waits for the run of the first and then finds the formats on
  // the task.
  const [found, again] = await Promise.all([1, 2].map(() => links.findFormats(tasks[1]!.id)))
  expect(found!.some(({ hasVideo }) => hasVideo)).toBe(true)
  expect(again).toEqual(found)
  expect(wordErrorRate(await wordsOf(tasks[0]!), SPEECH)).toBeLessThan(MISHEARD)
  // Nobody chose between the two languages of the stream, so the test can only ask for some words.
  expect((await wordsOf(tasks[1]!)).length).toBeGreaterThan(0)
})

test('a proxy with a password is used for all of it, and nobody can read the password or the link', async () => {
  // A request without the header would add undefined, so a set with one entry proves that each one
  // logged in.
  const heard = new Set<string | undefined>()
  const proxy = createServer((request, response) => {
    heard.add(request.headers['proxy-authorization'])
    // Whatever host is asked for, the site answers. That lets the test use a name that no DNS
    // server resolves.
    const upstream = connect(Number(new URL(site.url('')).port), '127.0.0.1')
    const { pathname } = new URL(request.url!)
    // With HTTP/1.0 the site closes the connection after its answer, which ends the pipe to the
    // client as well.
    upstream.write(`GET ${pathname} HTTP/1.0\r\nhost: site\r\n\r\n`)
    upstream.pipe(response.socket!)
  })
  await once(proxy.listen(0, '127.0.0.1'), 'listening')
  const password = 'p:@ss word'
  const { port } = proxy.address() as { port: number }
  const login = { enabled: true, host: '127.0.0.1', port, protocol: 'http', username: 'ann', password } as const
  const log = vi.spyOn(process.stdout, 'write')
  // The callback may use the list declared below it, because it first runs 100 ms later.
  const commandLines = setInterval(() => seen.push(...listProcesses().map(({ command }) => command)), 100)
  const seen: string[] = []
  try {
    await links.updateDownloadConfig({ proxy: login })
    const [task] = await addLinks('http://only-the-proxy-knows.test/speech.mp3')
    await startDownload(task!)
    expect(task!.status).not.toBe(Status.Error)
    expect(await readFile(task!.downloadedFilePath!)).toEqual(await readFile(site.path('speech.mp3')))
    await wordsOf(task!)
    expect([...heard]).toEqual([`Basic ${btoa(`ann:${password}`)}`])
    const texts = [...seen, ...log.mock.calls.map(([text]) => String(text))].join('\n')
    // Proves that the downloader was caught running. Otherwise the checks for what must not appear
    // would pass on an empty list.
    expect(seen.join()).toContain('yt-dlp')
    expect(seen.join()).not.toContain('only-the-proxy-knows.test')
    for (const secret of [password, encodeURIComponent(password)]) expect(texts).not.toContain(secret)
  } finally {
    clearInterval(commandLines)
    proxy.close()
    await links.updateDownloadConfig({ proxy: { enabled: false, password: '' } })
  }
})
