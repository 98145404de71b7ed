/*
 * Connects three occasions for choosing files with the one NewFilesDialog. Each component selects
 * its own part of the watch store, brings it into a common shape and passes the matching actions
 * along. Nothing is kept here: a toggled file goes to the store through an action and comes back
 * through the selector. Failures are returned as results and shown by NewFilesDialog.
 */
import { i18nT, useI18n } from '@renderer/components/text/use-i18n'
import { useWatchStore, useWatchStoreActions, type WatchData } from '@renderer/store/watch.store'
import { sendSuccess } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import type { ActionResult } from '@shared/types/ipc'
import type { ScannedFile, WatchConfig } from '@shared/types/watch'
import { useShallow } from 'zustand/react/shallow'
import { NewFilesDialog } from './new-files-dialog'

const { watch } = I18nKey

/**
 * The common shape of the three selections. It is compared field by field, so a selector should
 * fill it with references taken from the store and not with arrays it builds itself.
 */
interface Flow {
  isOpen: boolean
  /** Without the folder there is nothing to choose for. */
  config?: WatchConfig
  files: ScannedFile[]
  selectedPaths: string[]
}

/**
 * One shared array for the case without a folder. A literal [] in the selector would be a new
 * reference at each run and would defeat the shallow comparison.
 */
const NO_FILES: ScannedFile[] = []

/** Draws its dialog anew only for what that shows, and not for every file that is being transcribed. */
function useFlow(select: (data: WatchData) => Flow) {
  // A selector builds a new object at every change of the store. useShallow hands back the
  // previous one while all fields are equal, and so spares the dialog a rendering.
  const { isOpen, ...shown } = useWatchStore(useShallow(select))
  // A folder that is no longer found shuts the dialog, even while the flag in the store is still
  // set.
  return { ...shown, opened: isOpen && shown.config !== undefined }
}

/** For a folder that was just added, or whose scope has changed. */
export function CreateExistingFilesDialog() {
  const actions = useWatchStoreActions()
  // The folder is looked up by its id at each change of the store, so the dialog shows its current
  // data, and a removed folder gives undefined.
  const flow = useFlow((data) => ({
    isOpen: data.isCreateExistingFilesDialogOpen,
    config: data.configs.find(({ id }) => id === data.createExistingFilesConfigId),
    files: data.createExistingFiles,
    selectedPaths: data.createExistingSelectedFilePaths,
  }))
  return (
    <NewFilesDialog
      {...flow}
      onClose={actions.closeCreateExistingFilesDialog}
      title={watch.createExistingFilesTitle}
      description={watch.createExistingFilesDesc}
      skipLabel={watch.skipExistingFilesAndWatch}
      onToggleSelection={actions.toggleCreateExistingFileSelection}
      onSelectAll={actions.selectAllCreateExistingFiles}
      onClearSelection={actions.clearCreateExistingFileSelection}
      onConfirm={actions.confirmCreateExistingFiles}
      onSkip={actions.skipCreateExistingFiles}
    />
  )
}

/**
 * Takes the promise of an action that is already running and passes its result on unchanged,
 * because NewFilesDialog needs it to show an error. Only the success is announced here.
 */
async function sayResumed(resuming: Promise<ActionResult<unknown>>): Promise<ActionResult<unknown>> {
  const result = await resuming
  if (result.type === 'success') sendSuccess(watch.active, { title: i18nT(watch.title) })
  return result
}

/** For a folder that got files while it was paused. Closing it leaves the folder paused. */
export function ResumeNewFilesDialog() {
  const actions = useWatchStoreActions()
  const flow = useFlow((data) => ({
    isOpen: data.isResumeDialogOpen,
    config: data.configs.find(({ id }) => id === data.resumeConfigId),
    files: data.resumeNewFiles,
    selectedPaths: data.resumeSelectedFilePaths,
  }))
  // Confirming and skipping both resume the folder, so both go through sayResumed. Closing
  // bypasses it and announces nothing.
  return (
    <NewFilesDialog
      {...flow}
      onClose={actions.closeResumeDialog}
      title={watch.resumeNewFilesTitle}
      description={watch.resumeNewFilesDesc}
      skipLabel={watch.skipAllAndResume}
      onToggleSelection={actions.toggleResumeFileSelection}
      onSelectAll={actions.selectAllResumeFiles}
      onClearSelection={actions.clearResumeFileSelection}
      onConfirm={() => sayResumed(actions.confirmResumeConfig())}
      onSkip={() => sayResumed(actions.skipResumeConfig())}
    />
  )
}

/** For the folders that got files while the application was closed, or another space was open, one after another. */
export function StartupNewFilesDialog() {
  const t = useI18n()
  const actions = useWatchStoreActions()
  // Counts from 0, while the dialog shows it from 1: index 0 with a total of 3 is passed on as
  // current 1 of 3.
  const index = useWatchStore((data) => data.currentStartupConfigIndex)
  const total = useWatchStore((data) => data.startupPendingConfigs.length)
  const flow = useFlow((data) => {
    // Undefined when the index points past the end or the list is empty. The files then fall back
    // to NO_FILES, and useFlow keeps the dialog shut for want of a folder.
    const current = data.startupPendingConfigs[data.currentStartupConfigIndex]
    return {
      isOpen: data.isStartupDialogOpen,
      config: current?.config,
      files: current?.newFiles ?? NO_FILES,
      selectedPaths: data.startupSelectedFilePaths,
    }
  })
  // The position is given only when there are several folders. Confirming and skipping are passed
  // without sayResumed, so going through many folders brings no message for each.
  return (
    <NewFilesDialog
      {...flow}
      onClose={actions.closeStartupDialog}
      title={watch.startupNewFilesTitle}
      description={watch.startupNewFilesDesc}
      skipLabel={watch.skipAllAndResume}
      position={total > 1 ? t(watch.startupConfigProgress, { current: index + 1, total }) : undefined}
      onToggleSelection={actions.toggleStartupFileSelection}
      onSelectAll={actions.selectAllStartupFiles}
      onClearSelection={actions.clearStartupFileSelection}
      onConfirm={actions.confirmCurrentStartupConfig}
      onSkip={actions.skipCurrentStartupConfig}
    />
  )
}
