import { type ExportHandler, mayReplace } from '@renderer/features/notes/export/export-transcript'
import { ipcAction } from '@renderer/ipc/action'
import { useWatchStore } from '@renderer/store/watch.store'
import type { WatchTaskBrief } from '@shared/types/watch'

/** The main process writes the file, from the stored transcript. */
export const exportHandlerFor =
  ({ id, watchConfigId }: WatchTaskBrief): ExportHandler =>
  async ({ format, outputDirectory, outputPath, fileName }) => {
    if ((await ipcAction.file.exists(outputPath)) && !(await mayReplace(fileName))) return undefined
    return useWatchStore.getState().actions.exportTask(id, format, watchConfigId, outputDirectory)
  }
