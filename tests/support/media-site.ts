import { createHash } from 'node:crypto'
import { once } from 'node:events'
import { readFileSync } from 'node:fs'
import { mkdir, mkdtemp, readFile, rm } from 'node:fs/promises'
import { createServer, type IncomingMessage } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { extname, join } from 'node:path'
import { cachedYtDlp } from '../../scripts/setup/cached-downloader'
import { type Answer, sendFile } from './file-server'
import { ffmpeg, recordSpeech, SENTENCES } from './librivox'

const CONTENT_TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.xml': 'application/rss+xml',
  '.mp3': 'audio/mpeg',
  '.mp4': 'video/mp4',
  '.m4s': 'video/iso.segment',
  '.m3u8': 'application/vnd.apple.mpegurl',
  '.ts': 'video/mp2t',
  '.mpd': 'application/dash+xml',
}

/** What is said in `speech.mp3`. */
export const SPEECH = [SENTENCES[1], SENTENCES[2]]
/** What is said in each language of a stream with two. */
export const ENGLISH = [SENTENCES[1]]
export const GERMAN = [SENTENCES[2], SENTENCES[4]]

const HLS = '-f hls -hls_playlist_type vod -hls_time 2 -master_pl_name master.m3u8 -var_stream_map'.split(' ')
const HLS_STREAMS = 'v:0,agroup:a a:0,agroup:a,language:en,default:yes a:1,agroup:a,language:de'

/**
 * A web site on the loopback interface with media of every kind that a link can lead to. Pages and feeds are written
 * with `page`; `answer` makes a path misbehave.
 */
export class MediaSite {
  readonly requests: IncomingMessage[] = []
  /** Whether it hangs up on everybody. */
  isAway = false
  private readonly answers = new Map<string, Answer>()
  private readonly server = createServer((request, response) => {
    this.requests.push(request)
    if (this.isAway) return void request.socket.destroy()
    const { pathname } = new URL(request.url ?? '/', 'http://site')
    const answer = this.answers.get(pathname) ?? this.file(pathname)
    if (answer) answer(request, response)
    else response.writeHead(404).end()
  })

  private constructor(private readonly folder: string) {}

  static async start(): Promise<MediaSite> {
    const site = new MediaSite(await mkdtemp(join(tmpdir(), 'quillmere-site-')))
    await once(site.server.listen(0, '127.0.0.1'), 'listening')
    await recordSpeech(join(site.folder, 'speech.mp3'), [SENTENCES[1], 0.5, SENTENCES[2]])
    return site
  }

  async stop(): Promise<void> {
    this.server.close()
    this.server.closeAllConnections()
    await rm(this.folder, { recursive: true, force: true })
  }

  url(path: string): string {
    return `http://127.0.0.1:${(this.server.address() as AddressInfo).port}/${path}`
  }

  /** Where a file of the site lies, to compare it with what was downloaded. */
  path(name: string): string {
    return join(this.folder, name)
  }

  answer(path: string, answer: Answer): void {
    this.answers.set(`/${path}`, answer)
  }

  page(path: string, text: string): string {
    this.answer(path, sendFile(Buffer.from(text), { headers: { 'content-type': typeOf(path) } }))
    return this.url(path)
  }

  /** A page with this title that shows these media. */
  videoPage(path: string, title: string, ...media: string[]): string {
    const tags = media.map((name) => `<video src="/${name}" controls></video>`).join('\n')
    return this.page(path, `<!doctype html><title>${title}</title><body>${tags}</body>`)
  }

  feed(path: string, ...media: string[]): string {
    const items = media.map(
      (name) => `<item><title>${name}</title><enclosure url="${this.url(name)}" type="${typeOf(name)}"/></item>`,
    )
    return this.page(
      path,
      `<?xml version="1.0"?><rss version="2.0"><channel><title>Feed</title>${items}</channel></rss>`,
    )
  }

  /** Writes the recording of `speech.mp3` with a picture, as "speech.mp4". */
  async addVideo(): Promise<string> {
    const picture = ['-f', 'lavfi', '-i', 'testsrc=size=160x120:rate=10']
    const codecs = ['-c:v', 'libx264', '-preset', 'ultrafast', '-pix_fmt', 'yuv420p', '-c:a', 'aac', '-shortest']
    await ffmpeg(...picture, '-i', this.path('speech.mp3'), ...codecs, this.path('speech.mp4'))
    return this.url('speech.mp4')
  }

  /** Writes a picture with sound in two languages as an HLS and a DASH stream, and answers their addresses. */
  async addStreams(): Promise<{ hls: string; dash: string }> {
    await Promise.all(['hls', 'dash'].map((name) => mkdir(this.path(name), { recursive: true })))
    const [english, german] = await Promise.all([
      recordSpeech(this.path('english.wav'), ENGLISH),
      recordSpeech(this.path('german.wav'), GERMAN),
    ])
    const inputs = ['-f', 'lavfi', '-i', 'testsrc=size=160x120:rate=10:duration=12', '-i', english, '-i', german]
    const codecs = ['-c:v', 'libx264', '-preset', 'ultrafast', '-pix_fmt', 'yuv420p', '-g', '20', '-c:a', 'aac']
    const streams = [...inputs, '-map', '0:v', '-map', '1:a', '-map', '2:a', ...codecs]
    const languages = ['-metadata:s:a:0', 'language=en', '-metadata:s:a:1', 'language=de']
    const sets = ['-adaptation_sets', 'id=0,streams=0 id=1,streams=1 id=2,streams=2', '-seg_duration', '2']
    await Promise.all([
      ffmpeg(...streams, ...HLS, HLS_STREAMS, this.path('hls/%v.m3u8')),
      ffmpeg(...streams, ...languages, '-f', 'dash', ...sets, this.path('dash/manifest.mpd')),
    ])
    return { hls: this.url('hls/master.m3u8'), dash: this.url('dash/manifest.mpd') }
  }

  /**
   * Releases the real yt-dlp, as GitHub would. Answers the address to give as `QM_GITHUB_API_URL`. `sha256` is what the
   * release declares in place of the truth.
   */
  async releaseDownloader(tag = '2026.12.12', sha256?: string): Promise<string> {
    const program = await readFile(await cachedYtDlp())
    const names = ['yt-dlp', 'yt-dlp_linux', 'yt-dlp_linux_aarch64', 'yt-dlp_macos']
    const digest = sha256 ?? createHash('sha256').update(program).digest('hex')
    this.page('SHA2-256SUMS', names.map((name) => `${digest}  ${name}\n`).join(''))
    for (const name of names) this.answer(name, sendFile(program))
    const assets = [...names, 'SHA2-256SUMS'].map((name) => ({ name, browser_download_url: this.url(name) }))
    this.page('repos/yt-dlp/yt-dlp/releases/latest', JSON.stringify({ tag_name: tag, assets }))
    return this.url('').slice(0, -1)
  }

  private file(pathname: string): Answer | undefined {
    try {
      const content = readFileSync(join(this.folder, pathname))
      return sendFile(content, { headers: { 'content-type': typeOf(pathname), 'accept-ranges': 'bytes' } })
    } catch {
      return undefined
    }
  }
}

const typeOf = (path: string) => CONTENT_TYPES[extname(path)] ?? 'application/octet-stream'
