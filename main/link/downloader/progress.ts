import { DownloadProgressType, type LinkDownloadProgress, type LinkMediaFormat } from '@shared/link/task'

const TEMPLATE_LINE = /QM_PROGRESS\|([^\r\n]+)/gi
const CLASSIC_PERCENTAGE = /\[download\]\s+(\d+(?:\.\d+)?)%/i
const SIZE = String.raw`(\d+(?:\.\d+)?)\s*([a-z]+)`

/** Also the units without an "i" count in powers of 1024. */
const SIZE_UNIT_MULTIPLIERS: Readonly<Record<string, number>> = { k: 2 ** 10, m: 2 ** 20, g: 2 ** 30 }
/** While picture and sound come one after the other, the rest of the way belongs to their joining. */
const BEFORE_MERGE = 95

/** What the newest progress in these lines says, if there is any. `startedAt` is the run's start. */
export function parseDownloadProgress(lines: string, startedAt: number): LinkDownloadProgress | undefined {
  const elapsedTime = (Date.now() - startedAt) / 1000
  const fields = [...lines.matchAll(TEMPLATE_LINE)].at(-1)?.[1]?.split('|').map(parseProgressNumberField)
  return fields ? readTemplate(fields, elapsedTime) : readClassicLine(lines, elapsedTime)
}

/** Five fields have no percentage before them. */
function readTemplate(fields: (number | undefined)[], elapsedTime: number): LinkDownloadProgress {
  const [percentage, downloaded, total, estimate, speed, estimatedTime] =
    fields.length < 6 ? [undefined, ...fields] : fields
  const totalBytes = total ?? estimate
  const share = downloaded !== undefined && totalBytes ? (downloaded / totalBytes) * 100 : 0
  return {
    downloadedBytes: downloaded ?? 0,
    totalBytes,
    speed,
    elapsedTime,
    estimatedTime,
    percentage: toPercentage(percentage ?? share),
  }
}

/** The line that the downloader writes when nobody asks for another. */
function readClassicLine(lines: string, elapsedTime: number): LinkDownloadProgress | undefined {
  const percentage = Number(CLASSIC_PERCENTAGE.exec(lines)?.[1])
  if (Number.isNaN(percentage)) return undefined
  const totalBytes = parseFileSize(new RegExp(`of\\s+~?\\s*${SIZE}`, 'i').exec(lines))
  const speed = parseFileSize(new RegExp(`at\\s+${SIZE}/s`, 'i').exec(lines))
  const eta = /ETA\s+([\d:]+|unknown)/i.exec(lines)?.[1]
  const downloadedBytes = Math.round(totalBytes ? (totalBytes * percentage) / 100 : (speed ?? 0) * elapsedTime)
  const left = totalBytes && speed ? (totalBytes - downloadedBytes) / speed : undefined
  return {
    downloadedBytes,
    totalBytes,
    speed,
    elapsedTime,
    estimatedTime: eta ? parseEtaSeconds(eta) : left,
    percentage: toPercentage(percentage),
  }
}

/** "NA", "None" and "Unknown" are no numbers. */
function parseProgressNumberField(text: string): number | undefined {
  const value = Number.parseFloat(text)
  return Number.isFinite(value) ? value : undefined
}

function parseFileSize(size: RegExpExecArray | null): number | undefined {
  if (!size) return undefined
  const [, amount, unit = ''] = size
  return Math.round(Number(amount) * (SIZE_UNIT_MULTIPLIERS[unit[0]?.toLowerCase() ?? ''] ?? 1))
}

function parseEtaSeconds(text: string): number | undefined {
  const seconds = text.split(':').reduce((sum, part) => sum * 60 + Number(part), 0)
  return Number.isNaN(seconds) ? undefined : seconds
}

const toPercentage = (value: number) => Math.min(100, Math.max(0, Math.round(value)))

export interface MergePart {
  type: DownloadProgressType.VideoDownload | DownloadProgressType.AudioDownload
  video: LinkMediaFormat
  audio: LinkMediaFormat
}

/** Makes one bar of two downloads, by their sizes; when those are not known, in halves. */
export function adjustMergeProgress(progress: LinkDownloadProgress, part: MergePart): LinkDownloadProgress {
  const isVideo = part.type === DownloadProgressType.VideoDownload
  const [video, audio] = [part.video.filesize ?? 0, part.audio.filesize ?? 0]
  const total = video + audio
  if (total === 0) {
    const phase = Math.round(progress.percentage * 0.45)
    return { ...progress, totalBytes: undefined, percentage: isVideo ? phase : 50 + phase }
  }
  const percentage = isVideo
    ? (progress.percentage * video) / total
    : (100 * video + progress.percentage * audio) / total
  return {
    ...progress,
    percentage: Math.min(BEFORE_MERGE, Math.round(percentage)),
    downloadedBytes: (isVideo ? 0 : video) + progress.downloadedBytes,
    totalBytes: total,
  }
}
