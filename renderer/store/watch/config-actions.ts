/*
 * Manages the window's list of watched folders and keeps it in step with the main process.
 * Loading, creating, updating, deleting, pausing and resuming ask the main process first and
 * change the list from its answer, so a refusal leaves it untouched. Events about broken and
 * recovered folders patch the same list. Loading also starts a health check in the background,
 * which can replace the list once more. Resuming may stop at an open dialog, and `choiceActions`
 * then carries out the decision.
 */
import { dialogIsFree } from '@renderer/components/dialog/question'
import { ipcAction } from '@renderer/ipc/action'
import { ANALYTICS_EVENT, describeTranscription, trackAnalyticsEvent } from '@renderer/services/analytics'
import { OBS_LOGGER, observeOperation } from '@renderer/services/log'
import { normalizeIpcErrorMessage } from '@shared/i18n/ipc-message'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { ActionResult } from '@shared/types/ipc'
import { WatchConfigStatus } from '@shared/types/record-status'
import type {
  NewWatchConfig,
  PathConflict,
  WatchConfig,
  WatchConfigChange,
  WatchFolderErrorEvent,
  WatchFolderRecoveredEvent,
} from '@shared/types/watch'
import { useSpaceStore } from '../space.store'
import { without } from '../without'
import type { TaskActions } from './task-actions'
import { closedConfigModal, type GetWatch, type SetWatch } from './watch-data'

export const done = { type: 'success', value: undefined } as const

/** Shows the folder with the fields that an answer or an event brought. */
const patchConfig = (set: SetWatch, id: number, fields: Partial<WatchConfig>) =>
  set(({ configs }) => ({ configs: configs.map((config) => (config.id === id ? { ...config, ...fields } : config)) }))

/** Once a folder is watched again, what was wrong with it is history. */
export function showResumed(set: SetWatch, id: number): void {
  // Fields are merged into the folder, so the old pause reason would stay visible if it were not
  // cleared along with the status.
  patchConfig(set, id, { status: WatchConfigStatus.Active, pauseReason: null })
  set(({ folderErrors }) => ({ folderErrors: without(folderErrors, id) }))
}

export function configActions(set: SetWatch, get: GetWatch, { loadTasks }: Pick<TaskActions, 'loadTasks'>) {
  /** Answers may come late. The space that was asked for last wins. */
  let newestLoad = 0

  /** Pauses folders that are gone or locked, which takes a while on a drive that sleeps. */
  async function checkHealth(spaceId: number | undefined, load: number): Promise<void> {
    try {
      const paused = await ipcAction.watch.checkAndPauseUnhealthyConfigs(spaceId)
      // The list is read again only if something was paused; otherwise `configs` is false and
      // nothing is set. The load number is compared after both waits: if load 2 has begun for
      // another space, the result of load 1 is dropped.
      const configs = paused.length > 0 && (await ipcAction.watch.configList(spaceId))
      if (configs && load === newestLoad) set({ configs })
    } catch (error) {
      const extra = { error: tryGetErrorMessage(error) }
      OBS_LOGGER.error({ event: 'watch.config.health-check', message: 'Failed to check config health', extra })
    }
  }

  return {
    /** Never throws: a failure is logged, and the list stays as it was. */
    async loadConfigs(spaceId?: number): Promise<void> {
      // Taken before the wait, so that a later call makes this one outdated. If load 1 answers
      // after load 2 has begun, it returns without touching the store.
      const load = ++newestLoad
      try {
        const configs = await ipcAction.watch.configList(spaceId)
        if (load !== newestLoad) return
        const [first] = configs
        const { expandedConfigIds, selectedConfigId } = get()
        // With nothing expanded or selected, folders 4 and 7 give expanded [4] and selected 4.
        // Choices made earlier are kept, and an empty list changes neither.
        set({
          configs,
          expandedConfigIds: first && expandedConfigIds.length === 0 ? [first.id] : expandedConfigIds,
          selectedConfigId: selectedConfigId || (first?.id ?? selectedConfigId),
        })
        // Not awaited, so the list shows at once. `checkHealth` catches its own errors, so no
        // rejection is left unhandled.
        void checkHealth(spaceId, load)
      } catch (error) {
        const [context, extra] = [{ spaceId: spaceId ?? null }, { error: tryGetErrorMessage(error) }]
        OBS_LOGGER.error({ event: 'watch.config.load', message: 'Failed to load watch configs', context, extra })
      }
    },

    async createConfig(fields: Omit<NewWatchConfig, 'spaceId'>): Promise<ActionResult<WatchConfig>> {
      // The space is the one current at this moment; the type of `fields` keeps callers from
      // passing their own.
      const spaceId = useSpaceStore.getState().actions.getCurrentSpaceId()
      const result = await ipcAction.watch.configCreate({ ...fields, spaceId })
      if (result.type === 'error') return result
      const { id } = result.value
      // The list may already hold the folder, so an entry with the same id is dropped before the
      // new one goes to the end. The set does the same for the expanded ids.
      set(({ configs, expandedConfigIds }) => ({
        configs: [...configs.filter((config) => config.id !== id), result.value],
        selectedConfigId: id,
        expandedConfigIds: [...new Set([...expandedConfigIds, id])],
      }))
      // Awaited, so the caller gets the result only after the tasks were asked for again.
      await loadTasks()
      trackAnalyticsEvent(ANALYTICS_EVENT.WATCH_CONFIG_CREATED, {
        config_id: id,
        recursive: fields.recursive ?? false,
        auto_export: fields.autoExport ?? false,
        selected_file_count: fields.selectedFilePaths?.length ?? 0,
        scanned_file_count: fields.allScannedFiles?.length ?? 0,
        ...describeTranscription(fields.whisperParams),
      })
      return result
    },

    checkPathConflict: (folder: {
      folderPath: string
      recursive: boolean
      excludeConfigId?: number
    }): Promise<PathConflict> => ipcAction.watch.checkPathConflict(folder),

    async updateConfig(change: WatchConfigChange): Promise<ActionResult<WatchConfig>> {
      const result = await ipcAction.watch.configUpdate(change)
      if (result.type === 'success') patchConfig(set, change.id, result.value)
      return result
    },

    async deleteConfig(id: number, keepsLastWords: boolean): Promise<ActionResult<unknown>> {
      const result = await ipcAction.watch.configDelete(id, keepsLastWords)
      if (result.type === 'error') return result
      // All traces of the folder go in one step, so no reader sees tasks or an error whose folder
      // is already gone. The selection is cleared only if it was this folder.
      set(({ configs, folderErrors, tasks, activeTasks, expandedConfigIds, selectedConfigId }) => ({
        configs: configs.filter((config) => config.id !== id),
        folderErrors: without(folderErrors, id),
        tasks: tasks.filter(({ watchConfigId }) => watchConfigId !== id),
        activeTasks: activeTasks.filter(({ watchConfigId }) => watchConfigId !== id),
        expandedConfigIds: expandedConfigIds.filter((expanded) => expanded !== id),
        selectedConfigId: selectedConfigId === id ? null : selectedConfigId,
      }))
      trackAnalyticsEvent(ANALYTICS_EVENT.WATCH_CONFIG_DELETED, { config_id: id })
      return result
    },

    async pauseConfig(id: number, withTasks: boolean): Promise<void> {
      const config = await ipcAction.watch.configPause(id, withTasks)
      // Without a folder in the answer the list stays as it is. The event is tracked either way.
      if (config) patchConfig(set, id, config)
      trackAnalyticsEvent(ANALYTICS_EVENT.WATCH_CONFIG_PAUSED, { config_id: id })
    },

    /** Files that came during the pause are the user's to choose from first: the folder stays paused until then. */
    resumeConfig: (id: number) =>
      observeOperation<ActionResult<unknown>>({
        event: 'watch.config.resume',
        context: { configId: id },
        handler: async (operation) => {
          // `message` goes to the caller and `error` to the log. They differ only for a caught
          // exception, whose text is normalized for the caller. Each path through the handler ends
          // the operation once.
          const failed = (message: string, error = message): ActionResult<unknown> => {
            operation.end({ status: 'fail', message: 'Failed to resume watch config', extra: { error } })
            return { type: 'error', message }
          }
          try {
            const { newFiles } = await ipcAction.watch.configPreResumeCheck(id)
            const context = { newFilesCount: newFiles.length }
            if (newFiles.length > 0) {
              // The files are already known, but the dialog waits for any open question to be
              // answered.
              await dialogIsFree()
              set({
                isResumeDialogOpen: true,
                resumeConfigId: id,
                resumeNewFiles: newFiles,
                resumeSelectedFilePaths: [],
              })
              operation.end({ status: 'success', message: 'Resume requires user file selection', context })
              // Success without a resumed folder: callers must not take it to mean that the folder
              // is watched. `isResumeDialogOpen` tells the two cases apart.
              return done
            }
            // Nothing new was found, so no choice and no files are sent.
            const result = await ipcAction.watch.configResume(id)
            if (result.type === 'error') return failed(result.message)
            showResumed(set, id)
            trackAnalyticsEvent(ANALYTICS_EVENT.WATCH_CONFIG_RESUMED, { config_id: id, new_file_count: 0 })
            operation.end({ status: 'success', message: 'Watch config resumed', context })
            return done
          } catch (error) {
            const message = tryGetErrorMessage(error)
            return failed(normalizeIpcErrorMessage(message), message)
          }
        },
      }),

    // Both optional fields are written on each call, so a folder preselected at an earlier opening
    // does not linger.
    openConfigModal: (editingConfigId?: number | null, preselectedFolderPath?: string) =>
      set({
        isConfigModalOpen: true,
        editingConfigId: editingConfigId ?? null,
        preselectedFolderPath: preselectedFolderPath ?? null,
      }),
    closeConfigModal: () => set(closedConfigModal),
    setSelectedConfigId: (selectedConfigId: number | null) => set({ selectedConfigId }),
    toggleConfigExpanded: (id: number) =>
      set(({ expandedConfigIds }) => ({
        expandedConfigIds: expandedConfigIds.includes(id)
          ? expandedConfigIds.filter((expanded) => expanded !== id)
          : [...expandedConfigIds, id],
      })),

    onFolderError({ configId, errorType, errorMessage }: WatchFolderErrorEvent): void {
      patchConfig(set, configId, { status: WatchConfigStatus.Paused })
      // One error is kept for each folder, and a newer one replaces it. The entry goes away when
      // the folder is resumed, recovered or deleted.
      set(({ folderErrors }) => ({ folderErrors: { ...folderErrors, [configId]: { errorType, errorMessage } } }))
    },
    /** The folder is watched again, or as paused as the user wants it. */
    async onFolderRecovered({ configId }: WatchFolderRecoveredEvent): Promise<void> {
      // The error goes before the request, so it disappears even if the request fails. The status
      // has to come from the main process, since the event carries none that is read here.
      set(({ folderErrors }) => ({ folderErrors: without(folderErrors, configId) }))
      const config = await ipcAction.watch.configGet(configId)
      if (config) patchConfig(set, configId, config)
    },
  }
}
