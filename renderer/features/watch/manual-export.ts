import { type ExportHandler, mayReplace } from '@renderer/features/notes/export/export-transcript'
import { useWatchStore } from '@renderer/store/watch.store'
import type { WatchTaskBrief } from '@shared/types/watch'

/** The main process writes the file, from the stored transcript, and under a name that only it knows for sure. */
export const exportHandlerFor =
  ({ id, watchConfigId }: WatchTaskBrief): ExportHandler =>
  ({ format, outputDirectory }) =>
    useWatchStore.getState().actions.exportTask(id, format, mayReplace, watchConfigId, outputDirectory)
