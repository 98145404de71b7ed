import { observeOperation } from '@renderer/services/log'
import { useConfigStore } from '@renderer/store/config.store'
import { useDownloadConfigStore } from '@renderer/store/download-settings.store'
import { useRealtimeWarmupStore } from '@renderer/store/live/warmup.store'
import { tryGetErrorMessage } from '@shared/log/errors'

export type InitializationPhase = 'critical' | 'secondary' | 'background' | 'completed'

/** Tells the owner and the loading screen how far the start has come, in percent. */
export type UpdateProgress = (progress: number, phase?: InitializationPhase) => void

/** Runs the steps in order as one logged operation. A step that fails costs none of the others. */
export function runStage(name: 'Critical' | 'Secondary' | 'Background', steps: (() => unknown)[]): Promise<void> {
  return observeOperation({
    event: `app.init.${name.toLowerCase()}`,
    handler: async (operation) => {
      const failures: string[] = []
      for (const step of steps) {
        try {
          await step()
        } catch (error) {
          failures.push(tryGetErrorMessage(error))
        }
      }
      if (failures.length === 0)
        return operation.end({ status: 'success', message: `${name} initialization completed` })
      operation.end({ status: 'fail', message: `${name} initialization failed`, extra: { error: failures.join('; ') } })
    },
  })
}

/** What no screen can do without. */
export function runCriticalStage(updateProgress: UpdateProgress): Promise<void> {
  const { actions } = useConfigStore.getState()
  return runStage('Critical', [
    () => window.loadingAPI?.showProgressContainer(),
    () => updateProgress(10, 'critical'),
    actions.init,
    () => updateProgress(25),
    () => actions.setLanguage(useConfigStore.getState().language),
    () => updateProgress(40),
    useDownloadConfigStore.getState().actions.init,
    useRealtimeWarmupStore.getState().actions.init,
  ])
}
