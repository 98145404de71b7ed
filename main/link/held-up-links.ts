import { isShortageOver, noteShortage, type Shortage, shortageOf } from '@main/engines/shortage'
import { linkConfigService } from '@main/network/link-config.service'
import { isHeldUp, type LinkTask } from '@shared/link/task'
import { createTaskError, type LinkTaskError } from '@shared/link/task-error'
import { WaitsFor } from '@shared/types/record-status'
import { canReachDownloadFolder, findAwayRecordings, isFileAway } from './download-folder'
import { isConnectionFailure, isFullDisk } from './downloader/errors'
import { answers } from './site-probes'
import { toRunParams } from './transcription-input'

const FIRST_LOOK_MS = 10_000
const MAX_PAUSE_MS = 2 * 60_000

/** What a download leaves and what a transcription needs lie in different places. */
function shortageFor({ error, initialTranscriptionPlan: plan }: LinkTask): Shortage | undefined {
  if (error?.stage === 'transcription') {
    return shortageOf(error.waitsFor, toRunParams(plan?.transcriptionParams ?? {}, '', ''))
  }
  const { downloadPath } = linkConfigService.getDownloadConfig()
  return error?.waitsFor === WaitsFor.Room ? { of: WaitsFor.Room, path: downloadPath } : undefined
}

/** Tells apart what is worth another attempt from what the task has to wait for. */
export async function addWaitsFor(error: LinkTaskError, task: LinkTask, signal: AbortSignal): Promise<LinkTaskError> {
  const wait = (waitsFor: WaitsFor) => createTaskError({ ...error, waitsFor })
  if (error.stage === 'transcription') return (await isFileAway(task)) ? wait(WaitsFor.File) : error
  if (error.stage === 'download' && !(await canReachDownloadFolder())) return wait(WaitsFor.Folder)
  if (isFullDisk(error)) return wait(WaitsFor.Room)
  if (error.waitsFor || !isConnectionFailure(error) || (await answers(task.url, signal))) return error
  return wait(WaitsFor.Connection)
}

/** Whether the sites of this look answer. */
type Sites = Map<string, Promise<boolean>>

/** Each site is asked once, however many links lead there. */
function answersAgain({ url }: LinkTask, sites: Sites): Promise<boolean> {
  const { origin } = new URL(url)
  const asked = sites.get(origin) ?? answers(origin)
  sites.set(origin, asked)
  return asked
}

async function isShortageOfTaskOver(task: LinkTask): Promise<boolean> {
  const shortage = shortageFor(task)
  return shortage !== undefined && isShortageOver(shortage)
}

/** Whether what a link waits for is there. A reason that only a later version knows is left to that. */
const IS_THERE: Record<WaitsFor, (task: LinkTask, sites: Sites) => Promise<boolean>> = {
  [WaitsFor.Connection]: answersAgain,
  [WaitsFor.File]: async (task) => !(await isFileAway(task)) && (await findAwayRecordings(task)).length === 0,
  [WaitsFor.Folder]: canReachDownloadFolder,
  [WaitsFor.Room]: isShortageOfTaskOver,
  [WaitsFor.Model]: isShortageOfTaskOver,
  [WaitsFor.ExportFolder]: async () => false,
}

/** Has links go on once what they wait for is there. */
export class HeldUpLinks {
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
    const sites: Sites = new Map()
    const free: LinkTask[] = []
    await Promise.all([...this.tasks].map(async (task) => (await this.hasEnded(task, sites)) && free.push(task)))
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

  private async hasEnded(task: LinkTask, sites: Sites): Promise<boolean> {
    const waitsFor = task.error?.waitsFor
    return Boolean(waitsFor && (await IS_THERE[waitsFor]?.(task, sites)))
  }
}
