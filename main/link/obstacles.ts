import { mkdir } from 'node:fs/promises'
import { linkConfigService } from '@main/network/link-config.service'
import { I18nKey } from '@shared/i18n/keys'
import { isHeldUp, type LinkTask } from '@shared/link/task'
import type { LinkTaskError } from '@shared/link/task-error'
import { errorCode } from '@shared/log/errors'
import { isConnectionFailure } from './downloader/errors'

const ANSWER_TIMEOUT_MS = 10_000
const FIRST_LOOK_MS = 10_000
const MAX_PAUSE_MS = 2 * 60_000

const { siteUnreachable, folderUnreachable } = I18nKey.linkTranscription.errorMessages

/** System errors, and silence. Any other failure is over somebody's answer: its certificate, say, or long headers. */
const NOBODY_THERE = /^(E(?!RR_|PROTO)|UND_ERR_(?!HEADERS_OVERFLOW))/

/** Whatever it says: only a site that cannot be reached does not answer, or a computer without a connection. */
async function answers(url: string, signal?: AbortSignal): Promise<boolean> {
  const signals = [AbortSignal.timeout(ANSWER_TIMEOUT_MS), ...(signal ? [signal] : [])]
  try {
    const request = { method: 'HEAD', redirect: 'manual', signal: AbortSignal.any(signals) } as const
    await (await fetch(new URL(url).origin, request)).body?.cancel()
    return true
  } catch (error) {
    return error instanceof TypeError && !NOBODY_THERE.test(errorCode(error.cause) ?? '')
  }
}

/** The folder for downloads may lie on a disk that comes and goes. */
export async function canReachDownloadFolder(): Promise<boolean> {
  const made = mkdir(linkConfigService.getDownloadConfig().downloadPath, { recursive: true })
  return made.then(
    () => true,
    () => false,
  )
}

/** Tells apart what is worth another attempt from what the task has to wait for. */
export async function findObstacle(error: LinkTaskError, url: string, signal: AbortSignal): Promise<LinkTaskError> {
  if (error.stage === 'download' && !(await canReachDownloadFolder())) return { ...error, message: folderUnreachable }
  if (!isConnectionFailure(error) || (await answers(url, signal))) return error
  return { ...error, message: siteUnreachable }
}

/** Has links go on once what holds them up is over. */
export class LinkObstacles {
  private readonly tasks = new Set<LinkTask>()
  private timer?: NodeJS.Timeout
  private pauseMs = FIRST_LOOK_MS

  constructor(private readonly goOn: (tasks: LinkTask[]) => void) {}

  waitFor(task: LinkTask): void {
    this.tasks.add(task)
    this.pauseMs = FIRST_LOOK_MS
    this.lookLater()
  }

  private lookLater(): void {
    clearTimeout(this.timer)
    this.timer = setTimeout(() => this.look(), this.pauseMs)
    this.timer.unref()
  }

  private async look(): Promise<void> {
    this.pauseMs = Math.min(this.pauseMs * 1.5, MAX_PAUSE_MS)
    const looks = new Map<string, Promise<boolean>>()
    const free: LinkTask[] = []
    await Promise.all(
      [...this.tasks].map(async (task) => {
        const site = task.error?.message === siteUnreachable ? new URL(task.url).origin : ''
        const look = looks.get(site) ?? (site ? answers(site) : canReachDownloadFolder())
        looks.set(site, look)
        if (await look) free.push(task)
      }),
    )
    // The user may have done something else with them meanwhile.
    for (const task of this.tasks) if (!isHeldUp(task)) this.tasks.delete(task)
    this.goOn(free.filter((task) => this.tasks.delete(task)))
    if (this.tasks.size > 0) this.lookLater()
  }
}
