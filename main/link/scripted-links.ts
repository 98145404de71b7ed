/*
 * Answers the recognition, download and transcription of links from a prepared scenario, once two
 * environment variables have switched that on. A scenario is loaded first, and a step then finds
 * its entry by the task's id or by the alias drawn from its link. The download and the
 * transcription are handed their entry, pause between reports of progress so that a signal can end
 * them, and then fail or succeed. Which of the two it is depends on counters of attempts, kept by
 * task id and shared by both steps' methods. Loading a scenario clears these counters.
 */
import { randomUUID } from 'node:crypto'
import { access, mkdir, writeFile } from 'node:fs/promises'
import { basename, dirname } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { OBS_LOGGER } from '@main/core/logger'
import {
  DownloadProgressType,
  type LinkMediaFormat,
  type LinkRecognitionResult,
  type LinkTask,
  type LinkTranscriptionProgress,
} from '@shared/link/task'
import { createTaskError, LinkTranscriptionErrorType as ErrorType, type LinkErrorStage } from '@shared/link/task-error'
import { tryGetErrorMessage } from '@shared/log/errors'
import { IpcMainSendType as Channel } from '@shared/types/ipc'
import type { Segment } from '@shared/types/segment'
import { inferPlatformFromUrl } from './downloader/platforms'
import { normalizeTaskId } from './file-names'
import { tell } from './link-state'
import { LinkTaskFailure } from './task-failure'

// For whoever drives the application from outside: links whose every answer is written down beforehand, without a
// network, the downloader or a speech engine.

interface Failing {
  /** Milliseconds, for each step. */
  delayMs?: number
  /** How many of the first attempts fail. Without it, "error" fails one. */
  failAttempts?: number
  /**
   * Compared with "error" alone. For a download or a transcription failAttempts outweighs it: 0
   * together with "error" fails nothing.
   */
  result?: string
  errorType?: ErrorType
  message?: string
  details?: string
}

interface TaskScenario {
  /**
   * Recognition has no delay and counts no attempts, so "error" fails it again at each call while
   * this scenario is loaded.
   */
  recognition?: Omit<Failing, 'delayMs' | 'failAttempts'> & Omit<LinkRecognitionResult, 'supported' | 'error'>
  download?: Failing & { progressPercentage?: number }
  transcription?: Failing & { transcriptText?: string; language?: string }
}

export interface LinkScenario {
  /** By a task's id, or by the alias of its link. */
  tasks?: Record<string, TaskScenario>
}

/**
 * Stand in when a scenario has no formats or an empty list, so that there is one with sound alone
 * and one with a picture.
 */
const FORMATS: LinkMediaFormat[] = [
  {
    formatId: 'audio-128k',
    displayName: 'AAC 128 kbps',
    ext: 'm4a',
    hasAudio: true,
    hasVideo: false,
    filesize: 5_120_000,
  },
  {
    formatId: 'video-720p',
    displayName: 'MP4 720p',
    ext: 'mp4',
    hasAudio: true,
    hasVideo: true,
    height: 720,
    filesize: 15_360_000,
  },
]

export class LinkE2EService {
  private scenario?: LinkScenario
  /**
   * Counted apart for the two steps, so that downloading again does not use up failures that are
   * meant for the transcription.
   */
  private readonly attempts = { download: new Map<string, number>(), transcription: new Map<string, number>() }

  isPlaywrightE2EMode(): boolean {
    // Both must be exactly "1". They are read at each call, not once at the start.
    return process.env.QM_E2E === '1' && process.env.PLAYWRIGHT_E2E === '1'
  }

  load(scenario: LinkScenario | undefined): void {
    if (!this.isPlaywrightE2EMode()) return
    this.scenario = scenario
    // Otherwise an id that is used again would go on counting: its first attempt under the new
    // scenario might be number 3, past a failAttempts of 2.
    this.forgetAttempts()
  }

  forgetAttempts(): void {
    for (const counter of Object.values(this.attempts)) counter.clear()
  }

  /** Outside the scripted mode, a random one. `usedIds` are those of the links that were pasted together. */
  createTaskIdForInput(url: string, index: number, usedIds: Set<string>): string {
    if (!this.isPlaywrightE2EMode()) return randomUUID()
    // Without an alias the place in the list decides: index 0 gives "task-a", 25 gives "task-z"
    // and 26 gives "task-27".
    const base = extractTaskAliasFromUrl(url) ?? `task-${index < 26 ? String.fromCharCode(97 + index) : index + 1}`
    let id = base
    // A second "abc" becomes "abc-2", a third "abc-3". The base is cut to make room for the
    // number, so a numbered id has at most 36 characters: 34 of the base, then "-2".
    for (let copy = 2; usedIds.has(id); copy++) id = `${base.slice(0, 35 - String(copy).length)}-${copy}`
    usedIds.add(id)
    return id
  }

  getTaskScenario({ id, url }: Pick<LinkTask, 'id' | 'url'>): TaskScenario | undefined {
    const tasks = this.isPlaywrightE2EMode() ? this.scenario?.tasks : undefined
    // The id comes first, so that two tasks with the same link can still be scripted differently.
    return tasks?.[id] ?? tasks?.[extractTaskAliasFromUrl(url) ?? '']
  }

  /** Answers nothing for a link whose recognition is not scripted. */
  recognize(url: string): LinkRecognitionResult | undefined {
    const scenario = this.getTaskScenario({ id: '', url })?.recognition
    if (!scenario) return undefined
    if (scenario.result === 'error') throw failureOf(scenario, 'recognition', ErrorType.Unknown)
    const alias = extractTaskAliasFromUrl(url)
    const { title, duration = 120, uploader = 'E2E Channel', platform, formats } = scenario
    return {
      supported: true,
      title: title ?? `E2E ${alias ?? 'video'}`,
      duration,
      uploader,
      platform: platform ?? inferPlatformFromUrl(url) ?? 'youtube',
      formats: formats?.length ? formats : FORMATS,
    }
  }

  async executeE2EDownload(
    task: LinkTask,
    filepath: string,
    scenario: NonNullable<TaskScenario['download']>,
    signal: AbortSignal,
  ): Promise<string> {
    // At least 10 ms even for a delay of 0. It is spent twice, before and after the progress, and
    // an abort during either pause rejects.
    const delayMs = Math.max(10, Math.trunc(scenario.delayMs ?? 50))
    const { fails } = this.nextAttempt('download', task, scenario)
    const { id: taskId, retryAttempts } = task
    tell(Channel.LinkTranscriptionDownloadStart, { taskId, filename: basename(filepath), filepath, retryAttempts })
    await sleep(delayMs, undefined, { signal })
    // Kept from 1 to 99, so that the download does not look finished before its file is written:
    // 150 becomes 99, and 0 becomes 1.
    const percentage = Math.min(99, Math.max(1, Math.trunc(scenario.progressPercentage ?? 50)))
    const bytes = { downloadedBytes: 2 ** 20, totalBytes: 2 ** 21 }
    const progressType = task.downloadProgress?.progressType ?? DownloadProgressType.SingleDownload
    task.downloadProgress = { ...bytes, elapsedTime: 1, percentage, progressType }
    tell(Channel.LinkTranscriptionDownloadProgress, { taskId, progress: task.downloadProgress })
    await sleep(delayMs, undefined, { signal })
    // After the progress but before the file, so a failing attempt writes no placeholder.
    if (fails) throw failureOf(scenario, 'download', ErrorType.NetworkError)
    await writePlaceholder(taskId, filepath)
    return filepath
  }

  async executeE2ETranscription(
    task: LinkTask,
    scenario: NonNullable<TaskScenario['transcription']>,
    signal: AbortSignal,
    publish: (progress: LinkTranscriptionProgress) => void,
  ): Promise<{ segments: Segment[]; detectedLanguage?: string }> {
    const delayMs = Math.max(20, Math.trunc(scenario.delayMs ?? 120))
    const { attempt, fails } = this.nextAttempt('transcription', task, scenario)
    const step = (percentage: number, stage: LinkTranscriptionProgress['stage']) => {
      publish({ percentage, stage })
      // Rejects once the signal is aborted, so that no later step is published.
      return sleep(delayMs, undefined, { signal })
    }
    await step(20, 'preparing')
    await step(65, 'transcribing')
    if (fails) {
      const details = scenario.details ?? `E2E transcription failed on attempt ${attempt}`
      throw failureOf({ ...scenario, details }, 'transcription', ErrorType.Unknown)
    }
    await step(95, 'finalizing')
    // A text of nothing but blanks counts as none, and the default then tells which attempt
    // produced it.
    const text = scenario.transcriptText?.trim() || `E2E transcript for ${task.id} (attempt ${attempt})`
    const stop = task.recognition?.duration || Math.min(120, Math.max(10, text.length))
    return { segments: [{ id: `${task.id}-seg-1`, start: 0, stop, text }], detectedLanguage: scenario.language }
  }

  private nextAttempt(step: keyof typeof this.attempts, { id }: LinkTask, { failAttempts, result }: Failing) {
    const attempt = (this.attempts[step].get(id) ?? 0) + 1
    // Counted before the step's first pause, so an attempt that is stopped midway uses up a number
    // too.
    this.attempts[step].set(id, attempt)
    // With failAttempts 2, attempts 1 and 2 fail and the third succeeds. Fractions are dropped, so
    // 1.9 fails one.
    return { attempt, fails: attempt <= Math.trunc(failAttempts ?? Number(result === 'error')) }
  }
}

export const scriptedLinks = new LinkE2EService()

/** What a link calls its media: the first of "v", "id" and "task" in its query, else the end of its path. */
function extractTaskAliasFromUrl(link: string): string | undefined {
  const url = URL.parse(link)
  if (!url) return undefined
  const named = ['v', 'id', 'task'].map((name) => url.searchParams.get(name))
  // A query of "id=b&v=a" gives "a", since the order of the names counts and not that of the
  // query. A path "/clips/intro/" offers "intro", because the empty piece after the last slash is
  // passed over.
  const candidates = [...named, url.pathname.split('/').findLast(Boolean)]
  return candidates.map((candidate) => normalizeTaskId(candidate ?? '')).find(Boolean)
}

function failureOf({ errorType, message, details }: Failing, stage: LinkErrorStage, usual: ErrorType): LinkTaskFailure {
  return new LinkTaskFailure(createTaskError({ type: errorType ?? usual, stage, message, details }))
}

/** A file that stands there already is not touched. */
async function writePlaceholder(taskId: string, filepath: string): Promise<void> {
  try {
    await mkdir(dirname(filepath), { recursive: true })
    // Reached when the file cannot be accessed, which normally means that it is not there yet.
    await access(filepath).catch(() => writeFile(filepath, 'e2e-download'))
  } catch (error) {
    // A failed write is only logged, so the scripted download still answers with its path.
    OBS_LOGGER.warn({
      event: 'link-transcription.e2e.download.write-file-failed',
      context: { taskId, filepath },
      extra: { error: tryGetErrorMessage(error) },
    })
  }
}
