import { readdir } from 'node:fs/promises'
import { dirname, extname, join } from 'node:path'
import { COUNTED_SOUND, IN_ONE_FORMAT, isChanging } from '@main/converter/changing-sound'
import { ffmpegAction } from '@main/converter/ffmpeg.action'
import { joinPieces } from '@main/converter/join-pieces'
import { mediaInput } from '@main/converter/media-input'
import { describeFile } from '@main/converter/run-ffmpeg'
import { writeAsideByProgram } from '@main/core/open-place'
import { removeFile } from '@main/core/remove'
import type { DownloaderEnd } from './downloader/run-downloader'
import { isYtDlpTemporaryOrIntermediateFile, resolveDownloadedFileLookupBase, toOutputTemplate } from './file-names'

// A site may send a film in parts, and some of them, such as adverts, in another format.

/** Else the downloader packs them by itself, and garbles what is in another format. */
export const LEAVE_PARTS = ['--hls-use-mpegts']

/** Its word for parts that it has put one behind the other. */
const JOINED_PARTS = '[hlsnative]'
const TRANSPORT_STREAM = /^Input #0, mpegts,/m

/** Pages cannot play parts that only stand one behind the other. */
export async function packParts(path: string, { stdout }: DownloaderEnd, signal: AbortSignal): Promise<void> {
  if (!['.mp4', '.m4a'].includes(extname(path))) return
  const described = await describeFile(path, 'FFMPEG-PROBE', signal)
  if (!stdout.includes(JOINED_PARTS) && !TRANSPORT_STREAM.test(described)) return
  const inOneFormat = described.includes(': Video: ') ? IN_ONE_FORMAT : COUNTED_SOUND
  const sound = (await isChanging(path)) ? inOneFormat : []
  const film = ['-map', '0:v?', '-map', '0:a?', '-c', 'copy', ...sound, '-strict', '-2', '-f', 'mp4', '-y']
  const args = ['-v', 'error', ...mediaInput(path), ...film]
  await writeAsideByProgram(path, (aside) => ffmpegAction.execFfmpeg([...args, aside], { signal }))
}

/** Where each format has a beginning of its own, the downloader gives up at the second one. */
export const beginsAnew = ({ stderr }: DownloaderEnd) => /initialization fragment found after media/i.test(stderr)

const ROW = /\.row\d{5}_video\.[^.]+$/

/** With this, it takes each row of parts between two beginnings for a format of its own. They are numbered in order. */
export function splitRows(formatId: string, isOnlyFormat: boolean, outputPath: string): string[] {
  const ofFormat = isOnlyFormat ? '' : `[format_id~="^${formatId.replace(/[^\w-]/g, '.')}(-[0-9]+)?$"]`
  const name = toOutputTemplate(resolveDownloadedFileLookupBase(outputPath))
  return ['--hls-split-discontinuity', '-f', `all${ofFormat}`, '-o', `${name}.row%(format_index)05d_video.%(ext)s`]
}

/** Answers nothing when the rows could not be told from those of another quality. */
export async function joinRows(outputPath: string, signal: AbortSignal): Promise<string | undefined> {
  const folder = dirname(outputPath)
  const stem = `${resolveDownloadedFileLookupBase(outputPath)}.`
  const target = `${stem}mp4`
  const names = (await readdir(folder)).filter((name) => name.startsWith(stem) && name !== target)
  const rows = names.filter((name) => ROW.test(name)).sort()
  if (rows.length < 2) return undefined
  const pieces = rows.map((name) => ({ path: join(folder, name) }))
  await joinPieces(pieces, join(folder, target), signal)
  for (const name of names.filter(isYtDlpTemporaryOrIntermediateFile)) await removeFile(join(folder, name))
  return join(folder, target)
}
