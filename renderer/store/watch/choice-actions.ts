/*
 * Handles the user's choice among files found in a watched folder, on three occasions: at startup,
 * when a folder is resumed, and after one is created or its scope changes. A check fills the state
 * of the dialog, the selection actions change the chosen paths, and a confirm or skip sends the
 * decision to the main process. On success the flow closes or moves to the next folder, and the
 * tasks are loaded again; on failure its state stays. The check for a resumed folder is in
 * `configActions`, which fills the fields that are read here.
 */
import { dialogIsFree } from '@renderer/components/dialog/question'
import { ipcAction } from '@renderer/ipc/action'
import { ANALYTICS_EVENT, describeTranscription, trackAnalyticsEvent } from '@renderer/services/analytics'
import { OBS_LOGGER, observeOperation } from '@renderer/services/log'
import { normalizeIpcErrorMessage } from '@shared/i18n/ipc-message'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { ActionResult } from '@shared/types/ipc'
import type { ScannedFile, StartupPendingConfig } from '@shared/types/watch'
import { done, showResumed } from './config-actions'
import type { TaskActions } from './task-actions'
import {
  closedExistingFilesFlow,
  closedResumeFlow,
  closedStartupFlow,
  type GetWatch,
  type SetWatch,
  type WatchData,
} from './watch-data'

type Selection = 'startupSelectedFilePaths' | 'resumeSelectedFilePaths' | 'createExistingSelectedFilePaths'

const notFound: ActionResult<unknown> = { type: 'error', message: I18nKey.watch.configNotFound }

/**
 * Builds the same three actions for one selection field. `filesOf` is asked at the moment of the
 * click, so selecting all covers the files that are on offer then.
 */
function selectionActions(set: SetWatch, field: Selection, filesOf: (data: WatchData) => ScannedFile[] | undefined) {
  return {
    toggle: (path: string) =>
      set(({ [field]: paths }) => ({
        [field]: paths.includes(path) ? paths.filter((selected) => selected !== path) : [...paths, path],
      })),
    // Without a list, for example when the index points at no folder, the selection stays as it
    // is. An empty list gives an empty selection.
    selectAll: () => set((data) => ({ [field]: filesOf(data)?.map(({ path }) => path) ?? data[field] })),
    clear: () => set({ [field]: [] }),
  }
}

const CHOICE_EVENTS = {
  startup: {
    confirm: ANALYTICS_EVENT.WATCH_STARTUP_PENDING_CONFIRMED,
    skip: ANALYTICS_EVENT.WATCH_STARTUP_PENDING_SKIPPED,
  },
  resume: {
    confirm: ANALYTICS_EVENT.WATCH_RESUME_PENDING_CONFIRMED,
    skip: ANALYTICS_EVENT.WATCH_RESUME_PENDING_SKIPPED,
  },
}

function trackChoice(
  occasion: keyof typeof CHOICE_EVENTS,
  verb: 'confirm' | 'skip',
  configId: number,
  { selected, total }: { selected: number; total: number },
): void {
  // Spreading `false` adds nothing, so a skip reports only the total. With 2 of 5 files selected,
  // a confirm sends 2 and 5, a skip just 5.
  const counts = { ...(verb === 'confirm' && { selected_file_count: selected }), total_new_file_count: total }
  trackAnalyticsEvent(CHOICE_EVENTS[occasion][verb], { config_id: configId, ...counts })
}

/** A choice that fails stays open as it was, so that the user can try again. */
async function decide(
  log: { event: string; message: string },
  configId: number,
  work: () => Promise<ActionResult<unknown>>,
) {
  try {
    // The `await` is needed: if the promise were returned as it is, a rejection would pass by the
    // `catch` below.
    return await work()
  } catch (error) {
    // The raw text goes to the log, the normalized one to the caller. The result has the same
    // shape as a refusal by the main process, so callers handle both alike.
    const message = tryGetErrorMessage(error)
    OBS_LOGGER.error({ ...log, context: { configId }, extra: { error: message } })
    return { type: 'error', message: normalizeIpcErrorMessage(message) } as const
  }
}

/** A choice that the user is about to make goes on. */
const offer =
  (pending: StartupPendingConfig[]) =>
  ({ isStartupDialogOpen, startupPendingConfigs: shown }: WatchData): Partial<WatchData> => {
    // The closed state is spread first, so that the two fields after it win and nothing of an
    // earlier round is left.
    if (!isStartupDialogOpen) return { ...closedStartupFlow, startupPendingConfigs: pending, isStartupDialogOpen: true }
    const isOf = (one: StartupPendingConfig) => (other: StartupPendingConfig) => one.config.id === other.config.id
    // Folders on show keep their places, because `currentStartupConfigIndex` points into this
    // list. With 1, 2, 3 shown and 4 arriving, the list becomes 1, 2, 3, 4, and index 1 still
    // means folder 2.
    const renewed = shown.map((old) => pending.find(isOf(old)) ?? old)
    return { startupPendingConfigs: [...renewed, ...pending.filter((one) => !shown.some(isOf(one)))] }
  }

/** The user's choice among files that came while nobody watched. What is not chosen is never offered again. */
export function choiceActions(set: SetWatch, get: GetWatch, { loadTasks }: Pick<TaskActions, 'loadTasks'>) {
  const startup = selectionActions(
    set,
    'startupSelectedFilePaths',
    ({ startupPendingConfigs, currentStartupConfigIndex: index }) => startupPendingConfigs[index]?.newFiles,
  )
  const resume = selectionActions(set, 'resumeSelectedFilePaths', (data) => data.resumeNewFiles)
  const existing = selectionActions(set, 'createExistingSelectedFilePaths', (data) => data.createExistingFiles)

  // `closed` is whatever the flow should look like next, which for startup can be the next folder.
  // The tasks load in the background, so the dialog does not wait for them.
  function finish(configId: number, closed: Partial<WatchData>): ActionResult<unknown> {
    set({ ...closed, selectedConfigId: configId })
    void loadTasks()
    return done
  }

  async function decideStartup(verb: 'confirm' | 'skip'): Promise<ActionResult<unknown>> {
    // Read once, before the request: the paths sent, the counts tracked and the step to the next
    // folder then all belong to the same decision.
    const { startupPendingConfigs: pending, currentStartupConfigIndex: index, startupSelectedFilePaths: paths } = get()
    const configId = pending[index]?.config.id
    if (configId === undefined) return notFound
    return decide(
      { event: `watch.startup.${verb}`, message: `Failed to ${verb} startup config` },
      configId,
      async () => {
        // The answer of these two calls is not looked at, so only a throw counts as a failure. It
        // skips everything below, and the dialog stays on this folder.
        await (verb === 'confirm'
          ? ipcAction.watch.confirmStartupConfig(configId, paths)
          : ipcAction.watch.skipStartupConfig(configId))
        trackChoice('startup', verb, configId, { selected: paths.length, total: pending[index]?.newFiles.length ?? 0 })
        // With three folders, index 2 is the last and closes the flow. From index 0 it goes on to
        // 1 with an empty selection, since the old paths belong to the folder just decided.
        const isLast = index >= pending.length - 1
        const next = { currentStartupConfigIndex: index + 1, startupSelectedFilePaths: [] }
        return finish(configId, isLast ? closedStartupFlow : next)
      },
    )
  }

  async function decideResume(verb: 'confirm' | 'skip'): Promise<ActionResult<unknown>> {
    const { resumeConfigId: configId, resumeSelectedFilePaths: paths, resumeNewFiles: files } = get()
    if (!configId) return notFound
    return decide({ event: `watch.resume.${verb}`, message: `Failed to ${verb} resume config` }, configId, async () => {
      // A skip resumes the folder too. It sends an empty choice with the full list of offered
      // files, so the main process learns which ones were passed over.
      const result = await ipcAction.watch.configResume(configId, verb === 'confirm' ? paths : [], files)
      // Returned before the store is touched, so the dialog and the selection are still there for
      // another try.
      if (result.type === 'error') return result
      showResumed(set, configId)
      trackChoice('resume', verb, configId, { selected: paths.length, total: files.length })
      // The folder is looked up after the request and may have left the list by then, hence the
      // optional access.
      trackAnalyticsEvent(ANALYTICS_EVENT.WATCH_CONFIG_RESUMED, {
        config_id: configId,
        new_file_count: files.length,
        ...describeTranscription(get().configs.find(({ id }) => id === configId)?.whisperParams),
      })
      return finish(configId, closedResumeFlow)
    })
  }

  async function decideExisting(verb: 'confirm' | 'skip'): Promise<ActionResult<unknown>> {
    const { createExistingFilesConfigId: configId, createExistingSelectedFilePaths: paths, createExistingFiles } = get()
    if (!configId) return notFound
    const log =
      verb === 'confirm'
        ? {
            event: 'watch.config.confirm-created-existing-files',
            message: 'Failed to process created config existing files',
          }
        : { event: 'watch.config.skip-created-existing-files', message: 'Failed to skip created config existing files' }
    return decide(log, configId, async () => {
      // As with resuming, a skip is an empty choice sent with all offered files. An error answer
      // leaves the flow open.
      const selected = verb === 'confirm' ? paths : []
      const result = await ipcAction.watch.configProcessExistingFiles(configId, selected, createExistingFiles)
      return result.type === 'error' ? result : finish(configId, closedExistingFilesFlow)
    })
  }

  return {
    /** Only once the current space is watched does the main process know them all. With an id, for a folder that is back. */
    checkStartupPendingConfigs: (configId?: number) =>
      observeOperation({
        event: 'watch.startup.check-pending',
        handler: async (operation) => {
          try {
            const waiting = await ipcAction.watch.getStartupPendingConfigs()
            // The main process is asked for all waiting folders, and the filter picks the one
            // wanted. Without an id every folder passes.
            const pending = waiting.filter(({ config }) => configId === undefined || config.id === configId)
            // An empty answer changes nothing, so a dialog that is already open stays as it is.
            if (pending.length > 0) set(offer(pending))
            const message = pending.length > 0 ? 'Startup pending configs loaded' : 'No startup pending configs'
            operation.end({ status: 'success', message, context: { pendingCount: pending.length } })
          } catch (error) {
            const extra = { error: tryGetErrorMessage(error) }
            operation.end({ status: 'fail', message: 'Failed to load startup pending configs', extra })
            // Unlike a failed decision, which becomes a result, a failed check is thrown on once
            // the operation is ended as failed.
            throw error
          }
        },
      }),
    toggleStartupFileSelection: startup.toggle,
    selectAllStartupFiles: startup.selectAll,
    clearStartupFileSelection: startup.clear,
    confirmCurrentStartupConfig: () => decideStartup('confirm'),
    skipCurrentStartupConfig: () => decideStartup('skip'),
    /** Decides nothing: the files are offered again at the next start. */
    closeStartupDialog: () => set(closedStartupFlow),

    toggleResumeFileSelection: resume.toggle,
    selectAllResumeFiles: resume.selectAll,
    clearResumeFileSelection: resume.clear,
    confirmResumeConfig: () => decideResume('confirm'),
    skipResumeConfig: () => decideResume('skip'),
    /** The folder stays paused, and the files are offered at the next attempt. */
    closeResumeDialog: () => set(closedResumeFlow),

    /** For a new folder, and for one whose scope has changed. */
    checkCreatedConfigExistingFiles: (configId: number) =>
      observeOperation({
        event: 'watch.config.check-created-existing-files',
        context: { configId },
        handler: async (operation) => {
          const { newFiles } = await ipcAction.watch.configPostCreateCheck(configId)
          // Waits until no other question is open. The store changes only after that, so this
          // dialog does not cover one the user is still answering.
          await dialogIsFree()
          const hasFiles = newFiles.length > 0
          // The same assignment serves both cases: without files it closes the dialog and clears
          // the id. The selection starts empty, so nothing is taken unless the user picks it.
          set({
            isCreateExistingFilesDialogOpen: hasFiles,
            createExistingFilesConfigId: hasFiles ? configId : null,
            createExistingFiles: newFiles,
            createExistingSelectedFilePaths: [],
          })
          operation.end({
            status: 'success',
            message: hasFiles ? 'Created config existing files loaded' : 'No existing files after config created',
            context: { existingFilesCount: newFiles.length },
          })
        },
      }),
    toggleCreateExistingFileSelection: existing.toggle,
    selectAllCreateExistingFiles: existing.selectAll,
    clearCreateExistingFileSelection: existing.clear,
    confirmCreateExistingFiles: () => decideExisting('confirm'),
    skipCreateExistingFiles: () => decideExisting('skip'),
    // Sends nothing to the main process, unlike a skip.
    closeCreateExistingFilesDialog: () => set(closedExistingFilesFlow),
  }
}
