import { copyFile, mkdir } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { runMigrations } from '@main/core/database/migrate'
import { linkTranscriptAction } from '@main/link/history/link-transcript.action'
import { linkTranscriptionAction as links } from '@main/link/link-transcription.action'
import { linkConfigService } from '@main/network/link-config.service'
import type { LinkMediaFormat, LinkTask } from '@shared/link/task'
import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import { expect } from 'vitest'
import { cachedYtDlp } from '../../scripts/setup/cached-downloader'
import { installMlEngine, installSmallModel, TEST_TRANSDUCER, transducerParams } from './ml-engine'
import { installFfmpeg } from './runtime'

const OVER = [Status.Completed, Status.Error, Status.Cancelled]

/** Puts the real yt-dlp where this test file's `CONFIG` expects it. */
export async function installYtDlp(): Promise<void> {
  await mkdir(dirname(CONFIG.libs.ytdlBin), { recursive: true })
  await copyFile(await cachedYtDlp(), CONFIG.libs.ytdlBin)
}

/** All that a link needs to become words, in this test file's data folder. Answers where downloads go. */
export async function installLinkEngine(): Promise<string> {
  await Promise.all([runMigrations(), installFfmpeg(), installMlEngine(), installYtDlp()])
  installSmallModel(TEST_TRANSDUCER)
  const downloadPath = join(CONFIG.dirs.appDir, 'downloads')
  await linkConfigService.updateDownloadConfig({ downloadPath })
  return downloadPath
}

/** Recognises links as a page would, with the wish to have them transcribed. */
export async function addLinks(...urls: string[]): Promise<LinkTask[]> {
  const tasks = await links.createTask({ urls })
  const plan = { skipTranscription: false, transcriptionParams: transducerParams() }
  await links.applyInitialTranscriptionPlans(Object.fromEntries(tasks.map(({ id }) => [id, plan])))
  await links.recognizeTask(tasks.map(({ id }) => id))
  return tasks
}

/** Starts the download of the first format that fits, or of the first at all. */
export function startDownload(task: LinkTask, fits: (format: LinkMediaFormat) => boolean = () => true): Promise<void> {
  const format = task.recognition?.formats?.find(fits)
  if (!format) throw new Error(`No such format: ${JSON.stringify(task.recognition)}`)
  return links.startDownload(task.id, format)
}

/** Waits until nothing is left to do for the task, and answers what was heard. */
export async function wordsOf(task: LinkTask) {
  await expect.poll(() => OVER.includes(task.status)).toBe(true)
  expect(task).toMatchObject({ status: Status.Completed })
  return (await linkTranscriptAction.getById(task.transcriptId ?? ''))?.segments ?? []
}
