/*
 * Tells where the automatic export of a watched file is or will be, and whether it is still there.
 * exportPathOf works out the path without touching the disk; AutoExport adds the check for a
 * completed task and picks the text to match. A path recorded on the task takes precedence over
 * the folder's settings.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { useI18n } from '@renderer/components/text/use-i18n'
import {
  buildExportFileName,
  getFileNameWithoutExtension,
  getParentDirectoryPath,
  joinDirectoryAndFileName,
  normalizePath,
} from '@renderer/features/notes/export/export-paths'
import { showInFolder } from '@renderer/utils/show-in-folder'
import { CaptionFormat } from '@shared/export/formats'
import { I18nKey } from '@shared/i18n/keys'
import { WatchTaskStatus } from '@shared/types/record-status'
import type { WatchConfig, WatchTaskBrief } from '@shared/types/watch'
import { FolderOpen } from 'lucide-react'
import { usePathExists } from './use-path-exists'

const { watch } = I18nKey

/** Where the export went, or where it is to go. There it gets another name should somebody else's file have this one. */
export function exportPathOf(task: WatchTaskBrief, config?: WatchConfig): string | undefined {
  // What was really written wins, so a later change of the folder's settings does not alter where
  // a finished export is shown.
  if (task.exportedFilePath) return normalizePath(task.exportedFilePath)
  if (!config?.autoExport) return undefined
  const format = (config.exportFormat as CaptionFormat | null) || CaptionFormat.Markdown
  const fileName = buildExportFileName(getFileNameWithoutExtension(task.filePath), format)
  // With "/out/" as the export path and Srt as the format, "C:\media\talk.final.mp3" gives
  // "/out/talk.final.srt": only the last extension goes.
  return joinDirectoryAndFileName(config.exportPath || getParentDirectoryPath(task.filePath), fileName)
}

export function AutoExport({ task, config }: { task: WatchTaskBrief; config?: WatchConfig }) {
  const t = useI18n()
  const path = exportPathOf(task, config)
  const isCompleted = task.status === WatchTaskStatus.Completed
  // Stays undefined until the task completes, which keeps usePathExists from looking for a file
  // that is merely planned.
  const written = isCompleted ? (task.exportedFilePath ?? undefined) : undefined
  // updatedAt makes it look again when the task changes but the path does not. The hook has to run
  // before the early returns below.
  const exists = usePathExists(written, task.updatedAt)
  // Without words there is nothing to write, and the export may have been switched on later.
  if (isCompleted && !written) return <p className="text-muted-foreground text-xs">{t(watch.notExported)}</p>
  if (!path) return <p className="text-muted-foreground text-xs">{t(watch.autoExportDisabledDesc)}</p>

  // Compared with false because undefined means that no answer has come yet; until then neither
  // the missing nor the ready text appears.
  const isMissing = isCompleted && exists === false
  return (
    <div className="space-y-1 text-xs">
      <p className="wrap-anywhere text-muted-foreground">{path}</p>
      {isMissing && <p className="text-destructive">{t(watch.fsErrors.fileNotFound)}</p>}
      {!isCompleted && <p className="text-muted-foreground">{t(watch.exportPending)}</p>}
      {written && exists && (
        <p className="flex items-center gap-2 text-success">
          {t(watch.exportReady)}
          <QmButton
            size="compact-xs"
            variant="ghost"
            className="text-foreground"
            label={I18nKey.runningHistory.contextMenu.openLocation}
            leftSection={<FolderOpen size={14} />}
            onClick={() => showInFolder(written)}
          />
        </p>
      )}
    </div>
  )
}
