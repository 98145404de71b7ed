import { mkdir, readdir } from 'node:fs/promises'
import { dirname } from 'node:path'
import { isDiskAway, noteDiskOf } from '@main/core/disks'
import { pathExists } from '@main/core/files'
import { isShortageOver, noteShortage, type Shortage, shortageOf } from '@main/engines/shortage'
import { linkConfigService } from '@main/network/link-config.service'
import { I18nKey } from '@shared/i18n/keys'
import { isHeldUp, type LinkTask } from '@shared/link/task'
import { createTaskError, type LinkTaskError } from '@shared/link/task-error'
import { errorCode } from '@shared/log/errors'
import { WaitsFor } from '@shared/types/record-status'
import { isConnectionFailure, isFullDisk } from './downloader/errors'
import { toRunParams } from './transcription-input'

const ANSWER_TIMEOUT_MS = 10_000
const FIRST_LOOK_MS = 10_000
const MAX_PAUSE_MS = 2 * 60_000

/** System errors, and silence. Any other failure is over somebody's answer: its certificate, say, or long headers. */
const NOBODY_THERE = /^(E(?!RR_|PROTO)|UND_ERR_(?!HEADERS_OVERFLOW))/

/** Without the body. */
async function ask(url: string, request: RequestInit, signal?: AbortSignal): Promise<Response> {
  const end = new AbortController()
  const timer = setTimeout(() => end.abort(), ANSWER_TIMEOUT_MS)
  try {
    const response = await fetch(url, {
      ...request,
      signal: AbortSignal.any([end.signal, ...(signal ? [signal] : [])]),
    })
    await response.body?.cancel()
    return response
  } finally {
    clearTimeout(timer)
  }
}

/** Whatever it says: only a site that cannot be reached does not answer, or a computer without a connection. */
export function answers(url: string, signal?: AbortSignal): Promise<boolean> {
  return ask(new URL(url).origin, { method: 'HEAD', redirect: 'manual' }, signal).then(
    () => true,
    (error) => error instanceof TypeError && !NOBODY_THERE.test(errorCode(error.cause) ?? ''),
  )
}

/** A broadcast that looks like a file: it has no length, and names its station. */
export function isRadio(url: string, signal?: AbortSignal): Promise<boolean> {
  return ask(url, {}, signal).then(
    ({ ok, headers }) =>
      ok && !headers.has('content-length') && [...headers.keys()].some((name) => name.startsWith('icy-')),
    () => false,
  )
}

/** Answers where it is, unless its disk is away. */
export async function makeDownloadFolder(): Promise<string> {
  const { downloadPath } = linkConfigService.getDownloadConfig()
  if (await isDiskAway(downloadPath)) throw new Error(I18nKey.linkTranscription.errorMessages.folderUnreachable)
  await mkdir(downloadPath, { recursive: true })
  await noteDiskOf(downloadPath)
  return downloadPath
}

/** The folder for downloads may lie on a disk that comes and goes. */
async function canReachDownloadFolder(): Promise<boolean> {
  return makeDownloadFolder().then(
    () => true,
    () => false,
  )
}

/** Its disk has taken the whole folder along, or left an empty one. Who deleted only the file wants it anew. */
export async function isFileAway({ downloadedFilePath: path }: LinkTask): Promise<boolean> {
  if (!path || (await pathExists(path))) return false
  return (await readdir(dirname(path)).catch(() => [])).length === 0
}

/** What a download leaves and what a transcription needs lie in different places. */
function shortageFor({ error, initialTranscriptionPlan: plan }: LinkTask): Shortage | undefined {
  if (error?.stage === 'transcription') {
    return shortageOf(error.waitsFor, toRunParams(plan?.transcriptionParams ?? {}, '', ''))
  }
  const { downloadPath } = linkConfigService.getDownloadConfig()
  return error?.waitsFor === WaitsFor.Room ? { of: WaitsFor.Room, path: downloadPath } : undefined
}

/** Tells apart what is worth another attempt from what the task has to wait for. */
export async function findObstacle(error: LinkTaskError, task: LinkTask, signal: AbortSignal): Promise<LinkTaskError> {
  const wait = (waitsFor: WaitsFor) => createTaskError({ ...error, waitsFor })
  if (error.stage === 'transcription') return (await isFileAway(task)) ? wait(WaitsFor.File) : error
  if (error.stage === 'download' && !(await canReachDownloadFolder())) return wait(WaitsFor.Folder)
  if (isFullDisk(error)) return wait(WaitsFor.Room)
  if (error.waitsFor || !isConnectionFailure(error) || (await answers(task.url, signal))) return error
  return wait(WaitsFor.Connection)
}

/** Has links go on once what they wait for is there. */
export class LinkObstacles {
  private readonly tasks = new Set<LinkTask>()
  private timer?: NodeJS.Timeout
  private pauseMs = FIRST_LOOK_MS

  constructor(private readonly goOn: (tasks: LinkTask[]) => void) {}

  waitFor(task: LinkTask): void {
    this.tasks.add(task)
    const shortage = shortageFor(task)
    if (shortage) noteShortage(shortage)
    this.pauseMs = FIRST_LOOK_MS
    this.lookLater()
  }

  /** Asks of each task that waits whether it still has to. To be called when the user has changed something, too. */
  async look(): Promise<void> {
    this.pauseMs = Math.min(this.pauseMs * 1.5, MAX_PAUSE_MS)
    const sites = new Map<string, Promise<boolean>>()
    const free: LinkTask[] = []
    await Promise.all([...this.tasks].map(async (task) => (await this.isFree(task, sites)) && free.push(task)))
    // The user may have done something else with them meanwhile.
    for (const task of this.tasks) if (!isHeldUp(task)) this.tasks.delete(task)
    this.goOn(free.filter((task) => this.tasks.delete(task)))
    if (this.tasks.size > 0) this.lookLater()
  }

  private lookLater(): void {
    clearTimeout(this.timer)
    this.timer = setTimeout(() => this.look(), this.pauseMs)
    this.timer.unref()
  }

  /** Each site is asked once, however many links lead there. */
  private async isFree(task: LinkTask, sites: Map<string, Promise<boolean>>): Promise<boolean> {
    switch (task.error?.waitsFor) {
      case WaitsFor.Connection: {
        const { origin } = new URL(task.url)
        const asked = sites.get(origin) ?? answers(origin)
        sites.set(origin, asked)
        return asked
      }
      case WaitsFor.File:
        return !(await isFileAway(task))
      case WaitsFor.Folder:
        return canReachDownloadFolder()
      default: {
        const shortage = shortageFor(task)
        return shortage !== undefined && isShortageOver(shortage)
      }
    }
  }
}
