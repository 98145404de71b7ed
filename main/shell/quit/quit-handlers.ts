import { CONFIG } from '@main/core/config'
import { observeEvent } from '@main/core/observe-event'
import { speakerDiarizationAction } from '@main/engines/ml-engine/diarization/speaker-diarization.action'
import { hasDockIcon } from '@main/shell/windows/close-behavior'
import { getMainWindow } from '@main/shell/windows/open-windows'
import { app, type VetoableEvent } from '@platform'
import { tryGetErrorMessage } from '@shared/log/errors'
import { awaitPendingSaves } from './pending-saves'
import { quitGuard } from './quit-guard'
import { stopRunningWork } from './running-work'

const EXIT_AFTER_INTERRUPT_MS = 1000

/** What is shut down before every quit, in this order. One that fails does not hold up the next. */
const SHUT_DOWN_STEPS: { name: string; stop(): unknown }[] = [
  // Already done after the quit question, but the desktop can also quit us without asking.
  { name: 'Running work', stop: stopRunningWork },
  { name: 'Speaker diarization', stop: () => speakerDiarizationAction.stop() },
]

export function installQuitHandlers(): void {
  app.on('window-all-closed', handleAllWindowsClosed)
  app.on('before-quit', handleBeforeQuit)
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

let lastSaves: 'not asked' | 'asked' | 'stored' = 'not asked'

/** Windows close as soon as a quit begins, so the first one is called off until the main window has saved. */
async function saveThenQuit(): Promise<void> {
  if (lastSaves === 'asked') return
  lastSaves = 'asked'
  await awaitPendingSaves()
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
      let hasFailed = false
      for (const { name, stop } of SHUT_DOWN_STEPS) {
        try {
          await stop()
          collector.addMessage(`${name} stopped`)
        } catch (error) {
          hasFailed = true
          collector.end({
            message: `Error stopping ${name.toLowerCase()}`,
            extra: { error: tryGetErrorMessage(error) },
          })
        }
      }
      if (hasFailed) collector.end({ status: 'fail', message: 'Before-quit cleanup completed with errors' })
      else collector.end({ status: 'success', message: 'Before-quit cleanup completed' })
    },
  })
}

/** Nobody is asked. The pause lets the main window store what the stopped work had produced. */
async function handleInterrupt(): Promise<void> {
  let isStopped = false
  await observeEvent({
    event: 'app.sigint',
    handler: async (collector) => {
      collector.addMessage('SIGINT signal received')
      try {
        await Promise.all([stopRunningWork(), awaitPendingSaves()])
        isStopped = true
        collector.end({ status: 'success', message: 'All services stopped, exiting' })
      } catch (error) {
        collector.end({ status: 'fail', message: 'SIGINT cleanup failed', extra: { error: tryGetErrorMessage(error) } })
      }
    },
  })
  if (isStopped) setTimeout(() => app.exit(0), EXIT_AFTER_INTERRUPT_MS)
  else app.exit(1)
}
