/*
 * Asks yt-dlp what lies behind a link and records the answer on the task, in two phases that each
 * run a process of their own. The metadata phase leads either straight to an audio-only download
 * or to the formats phase, which picks a default format and starts its download if there is one. A
 * question passes through three layers: one may repeat it with browser cookies, the next after a
 * lost connection, and the innermost runs the downloader once. A task has at most one run at a
 * time, and what a stopped run still finds is dropped. Failures in these phases end up on the task
 * instead of being thrown, so a queue of links goes on after one of them.
 */
import { CONFIG } from '@main/core/config'
import { pathExists } from '@main/core/files'
import { OBS_LOGGER } from '@main/core/logger'
import { type OperationCollector, observeOperation } from '@main/core/observe'
import { resolveDownloadLimits, shouldRetryWithBrowserSession } from '@main/network/download-rules'
import { linkConfigService } from '@main/network/link-config.service'
import { I18nKey } from '@shared/i18n/keys'
import { isHeldUp, type LinkMediaFormat, type LinkRecognitionResult, type LinkTask } from '@shared/link/task'
import {
  createTaskError,
  LinkTranscriptionErrorType as ErrorType,
  type LinkErrorSuggestion,
  type LinkTaskError,
} from '@shared/link/task-error'
import { tryGetErrorMessage } from '@shared/log/errors'
import { LinkDefaultDownloadFormat } from '@shared/types/download-config'
import { IpcMainSendType as Channel } from '@shared/types/ipc'
import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import { browserSessionPermission, suggestBrowserSessionSettings } from './browser-session-permission'
import { askDownloader } from './downloader/ask-downloader'
import { selectDefaultFormat } from './downloader/default-format'
import { getLogTail, isConnectionFailure, parseErrorType, resolveYtDlpErrorMessageKey } from './downloader/errors'
import {
  METADATA_OPTIONS,
  parseRecognitionFormatsOutput,
  parseRecognitionMetadataOutput,
} from './downloader/recognition-output'
import { addWaitsFor } from './held-up-links'
import { changeTask, type LinkTranscriptionState, tell, tellStatus } from './link-state'
import { scriptedLinks } from './scripted-links'
import { isRadio } from './site-probes'
import { LinkTaskFailure, toTaskError } from './task-failure'
import { type TaskRun, TaskRuns } from './task-runs'

/**
 * The value is also part of names: it selects the entry in PHASES, the logged event and the limit,
 * such as metadataTimeoutSeconds. A new phase needs all three.
 */
type Phase = 'metadata' | 'formats'

/**
 * The metadata phase ignores missing formats, so that a title can be shown even where nothing can
 * be downloaded yet. The last entry completes the message about a timeout.
 */
const PHASES = {
  metadata: {
    options: ['--no-download', '--skip-download', '--ignore-no-formats-error', ...METADATA_OPTIONS],
    parse: parseRecognitionMetadataOutput,
    doing: 'fetching media metadata',
  },
  formats: {
    options: ['--dump-json', '--no-download', '--skip-download'],
    parse: parseRecognitionFormatsOutput,
    doing: 'loading media formats',
  },
}

const suggestions = I18nKey.linkTranscription.errorSuggestions

export interface RecognitionHooks {
  /**
   * Called when the metadata phase has left formatWarmupStatus at 'idle'. A rejection is only
   * logged here.
   */
  startAudioOnlyFastPathDownload(task: LinkTask): Promise<void>
  startDownload(taskId: string, format: LinkMediaFormat): Promise<void>
  /**
   * Called after the error has been written to the task, and only if that error makes it wait for
   * something.
   */
  onHeldUp(task: LinkTask): void
}

/** Finds out what lies behind a link: first its title, so that there is something to show, then its formats. */
export class LinkRecognitionService {
  /**
   * Keyed by task id and shared by recognition and findFormats, so the two do not ask about the
   * same task at once.
   */
  readonly runs = new TaskRuns()
  /** Those whose turn has not come. */
  private readonly waiting = new Set<LinkTask[]>()

  constructor(
    private readonly state: LinkTranscriptionState,
    private readonly hooks: RecognitionHooks,
  ) {}

  /** Starts the tasks in their order, a few at a time. */
  async runRecognitionsWithLimit(tasks: LinkTask[]): Promise<void> {
    // A copy, because the workers take tasks out of it and stopAll empties it. The list of the
    // caller stays whole.
    const waiting = [...tasks]
    this.waiting.add(waiting)
    const work = async () => {
      // Workers share one list. With a limit of 3 and 10 tasks, three start at once and each takes
      // the next when it is done, which includes the download that follows.
      for (let task = waiting.shift(); task; task = waiting.shift()) await this.recognizeLink(task)
    }
    const { concurrentRecognitions } = resolveDownloadLimits(linkConfigService.getDownloadConfig())
    // The slice only sets the number of workers, which is smaller when there are fewer tasks than
    // the limit. Its tasks are not handed to them.
    await Promise.all(tasks.slice(0, concurrentRecognitions).map(work))
    this.waiting.delete(waiting)
  }

  /** Completes with the download that follows by itself, if one does. Failures are recorded on the task. */
  async recognizeLink(task: LinkTask): Promise<void> {
    // What an earlier recognition still finds no longer counts.
    while (await this.runs.stop(task.id));
    // Stopping the earlier run took time, in which the task may have been removed or moved on.
    if (!this.isWanted(task)) return
    tell(Channel.LinkTranscriptionRecognitionStart, { taskId: task.id, url: task.url })

    if (!(await this.runPhase(task, 'metadata'))) return
    // Only the audio-only setting leaves 'idle' behind. Anything else needs the list of formats
    // first.
    if (task.formatWarmupStatus !== 'idle') return this.loadFormats(task)
    await this.followUp(task, this.hooks.startAudioOnlyFastPathDownload(task))
  }

  /** For a task whose format cannot be had: finds out which others there are. */
  async chooseOtherFormat(task: LinkTask): Promise<void> {
    // Compares the object, not just the id: a task that was removed or replaced meanwhile is left
    // alone.
    if (this.state.findTaskById(task.id) !== task) return
    // The status has to be Recognizing again, or runPhase would turn the task away. The title is
    // known, so only the formats are asked for.
    const again = { status: Status.Recognizing, formatWarmupStatus: 'loading', selectedFormat: undefined } as const
    changeTask(task, { ...again, error: undefined, downloadProgress: undefined, retryAttempts: 0 })
    tellStatus(task)
    await this.loadFormats(task)
  }

  /** For a link that was downloaded without them. The user is choosing, so nothing follows. */
  async findFormats(task: LinkTask): Promise<LinkMediaFormat[]> {
    // The site may be answering already, to a dialog that was closed and opened again.
    while (this.runs.has(task.id)) await this.runs.waitFor(task.id)
    // Looks again after the wait, since the run that just ended may have brought the formats.
    if (!task.recognition?.formats) {
      // Goes past runPhase on purpose: the task may long be downloaded, so neither its status nor
      // its error changes if this fails. There is no second try with browser cookies either.
      await this.runs.start(task.id, async (run) => {
        const { formats } = await askPatiently(task, run, 'formats')
        if (task.recognition) changeTask(task, { recognition: { ...task.recognition, formats } })
      })
    }
    return task.recognition?.formats ?? []
  }

  stopAll(): Promise<void> {
    // Empties the very lists that the workers take from. This comes before the runs are stopped,
    // or a worker freed by that would start the next task.
    for (const tasks of this.waiting) tasks.length = 0
    return this.runs.stopAll()
  }

  private async loadFormats(task: LinkTask): Promise<void> {
    // Without a default format the task stays ready for download until the user chooses one.
    if (!(await this.runPhase(task, 'formats')) || !task.selectedFormat) return
    await this.followUp(task, this.hooks.startDownload(task.id, task.selectedFormat))
  }

  /** The download tells of its own failure. */
  private async followUp({ id: taskId }: LinkTask, download: Promise<void>): Promise<void> {
    // Caught here, because a rejection would end the worker in runRecognitionsWithLimit and leave
    // its share of the queue undone.
    await download.catch((error) =>
      OBS_LOGGER.warn({
        event: 'link-transcription.auto-download-failed',
        context: { taskId },
        extra: { error: tryGetErrorMessage(error) },
      }),
    )
  }

  /**
   * Checked before each phase, as a task can be deleted, replaced or given another status between
   * two of them.
   */
  private isWanted(task: LinkTask): boolean {
    return this.state.findTaskById(task.id) === task && task.status === Status.Recognizing
  }

  /** Answers whether the task goes on. */
  private async runPhase(task: LinkTask, phase: Phase): Promise<boolean> {
    if (!this.isWanted(task) || this.runs.has(task.id)) return false
    return this.runs.start(task.id, (run) =>
      observeOperation({
        event: `link-transcription.recognize-${phase}`,
        context: { taskId: task.id, url: task.url },
        handler: async (operation) => {
          try {
            const recognition = await this.ask(task, run, phase, operation)
            // The downloader may have finished just as the run was stopped. Its answer must not
            // overwrite what the task has become since.
            run.signal.throwIfAborted()
            this.complete(task, phase, recognition)
            operation.end({ status: 'success', extra: { title: recognition.title, platform: recognition.platform } })
            return true
          } catch (error) {
            // Tested before the error is recorded: a stopped run also ends in an exception, but
            // the task has not failed.
            if (run.signal.aborted) operation.end({ status: 'cancel', message: 'Task cancelled during recognition' })
            else operation.end({ status: 'fail', extra: { error: this.markTaskRecognitionError(task, error) } })
            return false
          }
        },
      }),
    )
  }

  private complete(task: LinkTask, phase: Phase, found: LinkRecognitionResult): void {
    const { defaultDownloadFormat } = linkConfigService.getDownloadConfig()
    // Formats and errors of an earlier recognition are dropped. The rest is kept, so a title from
    // the metadata phase survives a formats phase that brings none.
    const { formats, error, ...known } = task.recognition ?? {}
    const recognition = { ...known, ...found }
    const recognitionAt = Date.now()
    if (phase === 'metadata') {
      // This value decides in recognizeLink whether the formats phase follows.
      const formatWarmupStatus = defaultDownloadFormat === LinkDefaultDownloadFormat.AudioOnly ? 'idle' : 'loading'
      changeTask(task, { recognition, recognitionAt, formatWarmupStatus, error: undefined })
    } else {
      const selectedFormat = selectDefaultFormat(recognition.formats ?? [], defaultDownloadFormat)
      const ready = { status: Status.PrepareDownload, formatWarmupStatus: 'ready', selectedFormat } as const
      changeTask(task, { ...ready, recognition, recognitionAt, error: undefined })
    }
    // Read only after the change, so the message carries the new state.
    const { id: taskId, status, formatWarmupStatus = 'ready' } = task
    const payload = { taskId, recognition, status, recognitionAt, formatWarmupStatus }
    tell(Channel.LinkTranscriptionRecognitionComplete, payload)
  }

  /** Asks again with the cookies of the user's browser, where the settings allow it and that may help. */
  private async ask(task: LinkTask, run: TaskRun, phase: Phase, operation: OperationCollector) {
    const session = linkConfigService.getTaskBrowserSession(task.id)
    // Stands outside the try block, so a refusal is final and does not lead to a second attempt.
    await requirePermission(session)
    try {
      return await askPatiently(task, run, phase)
    } catch (error) {
      const { browserSession: configured } = linkConfigService.getDownloadConfig()
      const mayHelp = error instanceof LinkTaskFailure && shouldRetryWithBrowserSession(error.taskError)
      // A task that already has a session was asked with it, so trying the cookies again would
      // bring nothing new.
      if (run.signal.aborted || session || !mayHelp || configured.mode !== 'retry-on-demand') throw error
      await requirePermission(configured)
      // Has to be set before asking again: the session is not passed along, only the task id
      // reaches the downloader. The formats phase then finds it here too and uses it from its
      // first attempt.
      linkConfigService.setTaskBrowserSession(task.id, configured)
      operation.addExtra({ browserSessionRetry: configured.browser })
      // Asks just once, without the patience for lost connections. One phase thus runs the
      // downloader at most three times: two patient attempts and this one.
      return askForPhase(task, run, phase)
    }
  }

  private markTaskRecognitionError(task: LinkTask, failure: unknown): LinkTaskError {
    const found = toTaskError(failure, 'recognition')
    // A suggestion about the browser session goes before the one that came with the error.
    const suggestion = resolveBrowserSessionSuggestion(task, found) ?? found.suggestion
    const error = { ...found, ...(suggestion && { suggestion }) }
    changeTask(task, {
      status: Status.Error,
      formatWarmupStatus: 'error',
      error,
      recognition: { ...task.recognition, supported: false, error },
      recognitionAt: Date.now(),
    })
    tell(Channel.LinkTranscriptionRecognitionError, { taskId: task.id, error })
    // Comes after changeTask, because the answer depends on the error that the task now carries.
    if (isHeldUp(task)) this.hooks.onHeldUp(task)
    return error
  }
}

/**
 * Turns a refusal into the same kind of failure as a failed download process, so it is recorded on
 * the task in the same way.
 */
async function requirePermission(session: Parameters<typeof browserSessionPermission.getRuntimePermissionError>[0]) {
  const refusal = await browserSessionPermission.getRuntimePermissionError(session, 'recognition')
  if (refusal) throw new LinkTaskFailure(refusal)
}

/** A connection that was only lost for a moment costs nothing. */
async function askPatiently(task: LinkTask, run: TaskRun, phase: Phase): Promise<LinkRecognitionResult> {
  try {
    return await askForPhase(task, run, phase)
  } catch (error) {
    // Neither a stopped run nor a failure of unknown kind is worth another attempt.
    if (run.signal.aborted || !(error instanceof LinkTaskFailure)) throw error
    const found = await addWaitsFor(error.taskError, task, run.signal)
    // Another object means that a reason to wait was added. Asking again at once would be
    // pointless until that is over.
    if (found !== error.taskError) throw new LinkTaskFailure(found)
    // A site that answers, but not in time, would take as long again.
    if (!isConnectionFailure(found) || found.type === ErrorType.RecognitionTimeout) throw error
    // The second attempt is the last: its failure goes to the caller as it is.
    return askForPhase(task, run, phase)
  }
}

async function askForPhase({ id, url }: LinkTask, { signal }: TaskRun, phase: Phase): Promise<LinkRecognitionResult> {
  // Where a script knows the link, its answer replaces the downloader. Formats are held back until
  // their own phase, as with a real site.
  const { formats, ...scripted } = scriptedLinks.recognize(url) ?? {}
  if ('supported' in scripted) return phase === 'formats' ? { ...scripted, formats } : scripted
  if (!(await pathExists(CONFIG.libs.ytdlBin))) throw failure(ErrorType.EngineNotInstalled)
  const { options, parse, doing } = PHASES[phase]
  const limits = resolveDownloadLimits(linkConfigService.getDownloadConfig())
  const timeoutSeconds = limits[`${phase}TimeoutSeconds`]
  const ended = await askDownloader({ taskId: id, url, options, signal, timeoutSeconds })
  // Shortened for messages only. The parsers below get the whole output, because JSON that has
  // been cut cannot be read.
  const [stdout, stderr] = [getLogTail(ended.stdout), getLogTail(ended.stderr)]
  const withOutput = (reason: string) =>
    [reason, stderr && `stderr: ${stderr}`, stdout && `stdout: ${stdout}`].filter(Boolean).join('\n')
  // Comes before the look at the exit code, so that a process ended for taking too long is
  // reported as such.
  if (ended.hasTimedOut) {
    const reason = `Recognition timed out after ${timeoutSeconds}s while ${doing}`
    throw failure(ErrorType.RecognitionTimeout, withOutput(reason))
  }
  // Success without any output falls through to the failure at the end.
  if (ended.exitCode === 0 && stdout) {
    try {
      const found = parse(ended.stdout, url)
      // Only a recording with no known length, or a length of 0, is worth the extra request, and
      // only in the first phase.
      const mayBeRadio = phase === 'metadata' && !found.isLive && !found.duration
      return mayBeRadio && (await isRadio(url, signal)) ? { ...found, isLive: true } : found
    } catch (error) {
      throw failure(ErrorType.Unknown, withOutput(tryGetErrorMessage(error)))
    }
  }
  const details = stderr ?? stdout
  // Judged by the full error output, since the shortened one may lack the decisive line.
  const type = parseErrorType(ended.stderr, ended.exitCode)
  throw failure(type, details, resolveYtDlpErrorMessageKey(details, type))
}

/**
 * Returns the failure instead of throwing it, so that each caller has a visible throw and the
 * compiler knows that the code ends there.
 */
const failure = (type: ErrorType, details?: string, message?: string) =>
  new LinkTaskFailure(createTaskError({ type, stage: 'recognition', details, message }))

function resolveBrowserSessionSuggestion({ id }: LinkTask, error: LinkTaskError): LinkErrorSuggestion | undefined {
  if (error.message === I18nKey.linkTranscription.errorMessages.browserSessionUnavailable) {
    return suggestBrowserSessionSettings(suggestions.browserSessionUnavailable)
  }
  // From here on only errors that cookies might solve are left. For others the suggestion that
  // came with the error stands.
  if (!shouldRetryWithBrowserSession(error)) return undefined
  if (linkConfigService.getDownloadConfig().browserSession.mode === 'off') {
    return suggestBrowserSessionSettings(suggestions.browserSessionOff)
  }
  // The session is stored just before the retry, so its presence means that the attempt with
  // cookies has failed too.
  const hasTriedOne = linkConfigService.getTaskBrowserSession(id) !== undefined
  return hasTriedOne ? suggestBrowserSessionSettings(suggestions.browserSessionRetryFailed) : undefined
}
