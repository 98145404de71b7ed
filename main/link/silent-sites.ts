import { I18nKey } from '@shared/i18n/keys'
import { type LinkTask, waitsForSite } from '@shared/link/task'
import type { LinkTaskError } from '@shared/link/task-error'
import { isConnectionFailure } from './downloader/errors'

const ANSWER_TIMEOUT_MS = 10_000
const FIRST_LOOK_MS = 10_000
const MAX_PAUSE_MS = 2 * 60_000

/** Whatever it says: only a site that cannot be reached does not answer, or a computer without a connection. */
async function answers(url: string, signal?: AbortSignal): Promise<boolean> {
  const limit = new AbortController()
  const timer = setTimeout(() => limit.abort(), ANSWER_TIMEOUT_MS)
  const signals = AbortSignal.any([limit.signal, ...(signal ? [signal] : [])])
  try {
    const request = { method: 'HEAD', redirect: 'manual', signal: signals } as const
    await (await fetch(new URL(url).origin, request)).body?.cancel()
    return true
  } catch {
    return false
  } finally {
    clearTimeout(timer)
  }
}

/** Tells apart what is worth another attempt from a site that is out of reach, for which the task then waits. */
export async function checkForSilence(error: LinkTaskError, url: string, signal: AbortSignal): Promise<LinkTaskError> {
  if (!isConnectionFailure(error) || (await answers(url, signal))) return error
  return { ...error, message: I18nKey.linkTranscription.errorMessages.siteUnreachable }
}

/** Has links go on once their sites answer again. */
export class SilentSites {
  private readonly tasks = new Set<LinkTask>()
  private timer?: NodeJS.Timeout
  private pauseMs = FIRST_LOOK_MS

  constructor(private readonly goOn: (task: LinkTask) => void) {}

  add(task: LinkTask): void {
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
    // The user may have done something else with them meanwhile.
    for (const task of this.tasks) if (!waitsForSite(task)) this.tasks.delete(task)
    const sites = new Set([...this.tasks].map(({ url }) => new URL(url).origin))
    await Promise.all(
      [...sites].map(async (site) => {
        if (!(await answers(site))) return
        const tasks = [...this.tasks].filter(({ url }) => new URL(url).origin === site)
        for (const task of tasks) if (this.tasks.delete(task) && waitsForSite(task)) this.goOn(task)
      }),
    )
    if (this.tasks.size > 0) this.lookLater()
  }
}
