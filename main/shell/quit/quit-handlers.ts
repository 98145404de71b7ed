import { performanceBenchmarkAction } from '@main/benchmark/performance-benchmark.action'
import { captureEngineManager } from '@main/capture/engine/capture-engine-manager'
import { leaveRecordings } from '@main/capture/recorder/held-recording'
import { CONFIG } from '@main/core/config'
import { getMainWindow } from '@main/core/events/open-windows'
import type { OperationCollector } from '@main/core/observe'
import { observeEvent } from '@main/core/observe-event'
import { CliServerManager } from '@main/dictation/cli/cli-server-manager'
import { DictationSystemAction } from '@main/dictation/dictation-system.action'
import { DictationSystemManager } from '@main/dictation/system/dictation-system-manager'
import { speakerDiarizationAction } from '@main/library/speaker-diarization.action'
import { manualTranslationJobService } from '@main/translation/jobs/job.service'
import { opusMtTranslationService } from '@main/translation/local/opus-mt.service'
import { watchService } from '@main/watch/watch.service'
import { hasDockIcon } from '@main/windows/close-behavior'
import { app, type VetoableEvent } from '@platform'
import { tryGetErrorMessage } from '@shared/log/errors'
import { awaitPendingSaves } from './pending-saves'
import { quitGuard } from './quit-guard'
import { stopRunningWork } from './running-work'

const EXIT_AFTER_INTERRUPT_MS = 1000

/** What is shut down at every end, in this order. One that fails does not hold up the next. */
const SHUT_DOWN_STEPS: { name: string; stop(): unknown }[] = [
  // First, since it starts work by itself.
  { name: 'Watch service', stop: () => watchService.stop() },
  // Already done after the quit question, but the desktop can also quit us without asking.
  { name: 'Running work', stop: stopRunningWork },
  { name: 'Recordings', stop: leaveRecordings },
  { name: 'Texts being typed', stop: () => DictationSystemAction.shared.abortAllStreamingSessions() },
  { name: 'Dictation', stop: () => DictationSystemManager.getInstance().cleanup() },
  { name: 'Dictation helper', stop: () => CliServerManager.shared.stop() },
  { name: 'Benchmark', stop: () => performanceBenchmarkAction.cancelRunningBenchmark() },
  { name: 'Capture engine', stop: () => captureEngineManager.stop() },
  { name: 'Speaker diarization', stop: () => speakerDiarizationAction.stop() },
  { name: 'Translations', stop: () => manualTranslationJobService.cancelAll() },
  { name: 'Translation model', stop: () => opusMtTranslationService.release() },
]

export function installQuitHandlers(): void {
  app.on('window-all-closed', handleAllWindowsClosed)
  app.on('before-quit', handleBeforeQuit)
  app.on('second-instance', startAgainAfterQuitting)
  process.on('SIGINT', handleInterrupt)
}

function handleAllWindowsClosed(): Promise<void> {
  return observeEvent({
    event: 'app.window-all-closed',
    context: { platform: CONFIG.platform },
    handler: (collector) => {
      collector.addMessage('All windows closed')
      if (hasDockIcon()) return
      app.quit()
      collector.addMessage('App quit triggered after all windows closed')
    },
  })
}

/** That copy has gone already, in the belief that this one comes forward. */
function startAgainAfterQuitting([, ...args]: string[]): void {
  if (quitGuard.isStopping || quitGuard.isCloseApp) app.relaunch({ args })
}

let lastSaves: 'not asked' | 'asked' | 'stored' = 'not asked'

/**
 * Only the main window can store what the stopped work leaves, such as the note of a live session, so it is asked when
 * that work has ended. A failure here is logged when everything is shut down, which tries again.
 */
async function endWorkAndSave(): Promise<void> {
  await stopRunningWork().catch(() => {})
  await awaitPendingSaves()
}

/** Windows close as soon as a quit begins, so the first one is called off until the main window has saved. */
async function saveThenQuit(): Promise<void> {
  if (lastSaves === 'asked') return
  lastSaves = 'asked'
  quitGuard.isSaving = true
  await endWorkAndSave()
  quitGuard.isSaving = false
  lastSaves = 'stored'
  app.quit()
}

function handleBeforeQuit(quitting: VetoableEvent): Promise<void> {
  quitGuard.isCloseApp = true
  if (lastSaves !== 'stored' && getMainWindow()) {
    quitting.preventDefault()
    return saveThenQuit()
  }
  return observeEvent({
    event: 'app.before-quit',
    handler: async (collector) => {
      collector.addMessage('Before quit event triggered')
      if (await shutDown(collector)) collector.end({ status: 'success', message: 'Before-quit cleanup completed' })
      else collector.end({ status: 'fail', message: 'Before-quit cleanup completed with errors' })
    },
  })
}

/** Answers whether every step succeeded. */
async function shutDown(collector: OperationCollector): Promise<boolean> {
  let isClean = true
  for (const { name, stop } of SHUT_DOWN_STEPS) {
    try {
      await stop()
      collector.addMessage(`${name} stopped`)
    } catch (error) {
      isClean = false
      collector.addMessage(`Error stopping ${name.toLowerCase()}`)
      collector.addExtra({ error: tryGetErrorMessage(error) })
    }
  }
  return isClean
}

/** Nobody is asked. */
async function handleInterrupt(): Promise<void> {
  let isStopped = false
  await observeEvent({
    event: 'app.sigint',
    handler: async (collector) => {
      collector.addMessage('SIGINT signal received')
      await endWorkAndSave()
      isStopped = await shutDown(collector)
      if (isStopped) collector.end({ status: 'success', message: 'All services stopped, exiting' })
      else collector.end({ status: 'fail', message: 'SIGINT cleanup failed' })
    },
  })
  if (isStopped) setTimeout(() => app.exit(0), EXIT_AFTER_INTERRUPT_MS)
  else app.exit(1)
}
