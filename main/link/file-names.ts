import { createHash } from 'node:crypto'
import { readdir } from 'node:fs/promises'
import { basename, extname, join } from 'node:path'
import { pathExists } from '@main/core/files'
import { OBS_LOGGER } from '@main/core/logger'
import { removeFile } from '@main/core/remove'
import type { LinkMediaFormat, LinkTask } from '@shared/link/task'
import { cutToFit, UNSAFE_IN_FILE_NAMES } from '@shared/utils/file-stem'

/** What the downloader chooses for itself: the best sound, else the best of anything. */
export const AUDIO_ONLY_FAST_PATH_FORMAT_ID = 'bestaudio/best'
/** Stands for an extension that the downloader fills in. */
export const YT_DLP_OUTPUT_TEMPLATE_SUFFIX = '.%(ext)s'

const YT_DLP_TEMPORARY_SUFFIXES = ['.part', '.ytdl', '.tmp', '.download']
/**
 * The picture or the sound of a download whose two streams will be joined, or a stretch of a recorded broadcast, finished
 * or not.
 */
const YT_DLP_INTERMEDIATE_FILE_PATTERN =
  /\.(?:[a-z0-9]{2,8}_(?:video|audio)|live\d{13})\.[^.]+(?:\.(?:part|ytdl|tmp|download))?$/i

/** File systems allow 255. The rest is for the task, the format and the endings of the downloader's own files. */
const MAX_STEM_BYTES = 170

/** A name without an extension that every file system takes, and in which the downloader finds nothing to expand. */
export function sanitizeFilename(name: string, maxLength = 100): string {
  const words = name
    .normalize('NFKC')
    .replace(/\$/g, '')
    .replace(UNSAFE_IN_FILE_NAMES, ' ')
    .replace(/\s+/g, ' ')
    // A leading dot would hide the file.
    .replace(/^[. ]+|[. ]+$/g, '')
  return cutToFit(words.replaceAll(' ', '-'), maxLength, MAX_STEM_BYTES) || 'download'
}

const safeExtension = (ext: string) => ext.replace(UNSAFE_IN_FILE_NAMES, '-').replace(/\$/g, '')

/** In UTC, to the minute. */
const timeStamp = () => new Date().toISOString().replace(/[-:]/g, '').slice(0, 13)

export function generateDownloadFilename(
  title?: string,
  platform?: string,
  height?: number,
  tbr?: number,
  ext?: string,
): string {
  const quality = (height && `${height}p`) || (tbr && `${Math.round(tbr)}k`)
  const described = [platform, quality].filter(Boolean)
  const stem = title || [...(described.length > 0 ? described : ['download']), timeStamp()].join('-')
  return `${sanitizeFilename(stem)}.${safeExtension(ext || 'mp4')}`
}

/** Small letters, digits, "_" and "-", as many as a task's id can have. */
export function normalizeTaskId(id: string): string | undefined {
  const plain = id
    .trim()
    .toLowerCase()
    .replace(/[^a-z0-9_-]+/g, '-')
    .replace(/-+/g, '-')
    .replace(/^-|-$/g, '')
  return plain.slice(0, 36) || undefined
}

export const taskSuffixOf = (taskId: string) => `-${(normalizeTaskId(taskId) ?? taskId).slice(0, 8)}`

export const isOfTask = (taskId: string, name: string) =>
  new RegExp(`${taskSuffixOf(taskId)}(?:-f[0-9a-f]{6})?\\.`).test(name)

/** Keeps tasks, and the formats of one task, from sharing a file: resuming would mix them. */
export function appendTaskSuffixToFilename(name: string, taskId: string, formatId?: string): string {
  const isTemplate = name.endsWith(YT_DLP_OUTPUT_TEMPLATE_SUFFIX)
  const ext = isTemplate ? YT_DLP_OUTPUT_TEMPLATE_SUFFIX : extname(name)
  const base = name.slice(0, name.length - ext.length)
  const digest = formatId && createHash('sha256').update(formatId).digest('hex').slice(0, 6)
  const suffix = `${taskSuffixOf(taskId)}${digest ? `-f${digest}` : ''}`
  return base.endsWith(suffix) ? name : `${base}${suffix}${ext}`
}

export function generateFilename({ id, recognition, selectedFormat }: LinkTask, ext: string, formatId: string): string {
  const { title, platform } = recognition ?? {}
  const name = generateDownloadFilename(title, platform, selectedFormat?.height, selectedFormat?.tbr, ext)
  return appendTaskSuffixToFilename(name, id, formatId)
}

/** The file in which picture and sound are joined. */
export function generateMergedFilename({ id, recognition, selectedFormat: video }: LinkTask): string {
  const quality = video?.height && `${video.height}p`
  const language = video?.selectedAudioFormat?.audioLanguageName?.trim()
  const words = [recognition?.title?.trim(), quality, language].filter(Boolean).join(' ')
  const name = generateDownloadFilename(words, recognition?.platform, video?.height, video?.tbr, 'mp4')
  return appendTaskSuffixToFilename(name, id)
}

/** The two streams of a download that will be joined. */
export function generateStreamFilenames(task: LinkTask, video: LinkMediaFormat, audio: LinkMediaFormat) {
  const base = generateFilename(task, '', `${video.formatId}+${audio.formatId}`)
  return { video: `${base}_video.${safeExtension(video.ext)}`, audio: `${base}_audio.${safeExtension(audio.ext)}` }
}

/** One stretch of a broadcast, by the time at which it began. */
export const stretchTemplateOf = (stem: string, startedAt: number) =>
  `${stem}.live${startedAt}${YT_DLP_OUTPUT_TEMPLATE_SUFFIX}`

/** By the task and the format: many a broadcast has the time at which its link was read in its title. */
export function isStretchOf(stem: string, name: string): boolean {
  const [ofFormat = stem] = /-[^-]+-f[0-9a-f]{6}$/.exec(stem) ?? []
  return name.includes(`${ofFormat}.live`) && isYtDlpIntermediateStreamFile(name)
}

/** Milliseconds since the epoch. */
export const startOfStretch = (path: string) => Number(/\.live(\d{13})\./.exec(basename(path))?.[1])

export async function getUniqueFileName(name: string, folder: string): Promise<string> {
  const ext = extname(name)
  const base = name.slice(0, name.length - ext.length)
  let unique = name
  for (let copy = 1; await pathExists(join(folder, unique)); copy++) unique = `${base}_${copy}${ext}`
  if (unique !== name) {
    OBS_LOGGER.info({ event: 'link-transcription.file-conflict-detected', extra: { original: name, unique } })
  }
  return unique
}

export function buildAudioOnlyFastPathOutputTemplate({ id, recognition }: LinkTask, folder: string): string {
  const name = generateDownloadFilename(recognition?.title, recognition?.platform)
  const template = name.slice(0, -extname(name).length) + YT_DLP_OUTPUT_TEMPLATE_SUFFIX
  return join(folder, appendTaskSuffixToFilename(template, id))
}

/** The downloader's `-o`, in which a title must not name fields. */
export function toOutputTemplate(name: string): string {
  const isTemplate = name.endsWith(YT_DLP_OUTPUT_TEMPLATE_SUFFIX)
  const stem = isTemplate ? name.slice(0, -YT_DLP_OUTPUT_TEMPLATE_SUFFIX.length) : name
  return `./${stem.replaceAll('%', '%%')}${isTemplate ? YT_DLP_OUTPUT_TEMPLATE_SUFFIX : ''}`
}

/** The file's name without its extension, known or still to come. */
export function resolveDownloadedFileLookupBase(path: string): string {
  const name = basename(path)
  if (name.endsWith(YT_DLP_OUTPUT_TEMPLATE_SUFFIX)) return name.slice(0, -YT_DLP_OUTPUT_TEMPLATE_SUFFIX.length)
  return name.slice(0, name.length - extname(name).length)
}

export function isYtDlpTemporaryFile(path: string): boolean {
  const name = basename(path).toLowerCase()
  return YT_DLP_TEMPORARY_SUFFIXES.some((suffix) => name.endsWith(suffix))
}

export function isYtDlpIntermediateStreamFile(path: string): boolean {
  return YT_DLP_INTERMEDIATE_FILE_PATTERN.test(basename(path))
}

/** What a task has left of downloads that never became whole. */
export async function removeUnfinishedDownloads(taskId: string, folder: string): Promise<void> {
  for (const name of await readdir(folder).catch(() => [])) {
    if (isOfTask(taskId, name) && isYtDlpTemporaryOrIntermediateFile(name)) await removeFile(join(folder, name))
  }
}

/** Whether a download still works on this file. */
export function isYtDlpTemporaryOrIntermediateFile(path: string): boolean {
  return isYtDlpTemporaryFile(path) || isYtDlpIntermediateStreamFile(path)
}
