import { existsSync } from 'node:fs'
import { mkdir, readdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { execa } from 'execa'
import { expect, onTestFinished } from 'vitest'
import type { MediaSite } from './media-site'

/** The checksum of each packet of sound, without the header that only some containers put before it. */
async function soundOf(file: string): Promise<string> {
  const packets = ['-map', '0:a:0', '-c', 'copy', '-bsf:a', 'aac_adtstoasc', '-f', 'framecrc', '-']
  const { stdout } = await execa('ffmpeg', ['-v', 'error', '-i', file, ...packets])
  return Array.from(stdout.matchAll(/^0,.*?(\d+, *0x\w+)/gm), ([, sum]) => sum).join()
}

/** A picture with speech that goes on and on, as a site sends it, until the test has ended. */
export async function broadcast(site: MediaSite, name: string) {
  const folder = site.path(name)
  await mkdir(folder)
  const inputs = `-v error -re -f lavfi -i testsrc=size=160x120:rate=10 -re -stream_loop -1 -i ${site.path('speech.mp3')}`
  const codecs = '-map 0:v -map 1:a -c:v libx264 -preset ultrafast -g 10 -c:a aac'
  const output = '-f hls -hls_time 2 -hls_list_size 100 -master_pl_name now.m3u8'
  const apart = ['-var_stream_map', 'v:0,agroup:a a:0,agroup:a,default:yes', join(folder, '%v.m3u8')]
  const encoder = execa('ffmpeg', [...`${inputs} ${codecs} ${output}`.split(' '), ...apart], { reject: false })
  const end = async () => {
    encoder.kill()
    await encoder
  }
  onTestFinished(end)
  await expect.poll(() => existsSync(join(folder, 'now.m3u8'))).toBe(true)
  return {
    url: site.url(`${name}/now.m3u8`),
    end,
    /** Lists it as sending more, by which its formats are named, and no longer says what they hold. */
    async listAnew(): Promise<void> {
      const list = join(folder, 'now.m3u8')
      const listed = await readFile(list, 'utf8')
      await writeFile(list, listed.replaceAll('BANDWIDTH=', 'BANDWIDTH=9').replace(/,CODECS="[^"]*"/, ''))
    },
    /** Whether a recording has all that was sent between its first and its last moment, and each of it once. */
    async isWholeIn(recording: string): Promise<boolean> {
      const parts = (await readdir(folder)).filter((part) => /^1\d+\.ts$/.test(part))
      const inOrder = parts.sort((a, b) => Number.parseInt(a.slice(1), 10) - Number.parseInt(b.slice(1), 10))
      const sent = join(folder, 'sent.ts')
      await writeFile(sent, Buffer.concat(await Promise.all(inOrder.map((part) => readFile(join(folder, part))))))
      const [all, heard] = await Promise.all([soundOf(sent), soundOf(recording)])
      return heard !== '' && all.includes(heard)
    },
  }
}
