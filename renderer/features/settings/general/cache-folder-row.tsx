/*
 * Shows the cache folder and lets the user move or clear it. Both actions follow the same order:
 * refuse while tasks are running, ask for confirmation, then call the store and report the result.
 * Moving reports by itself, while clearing returns its outcome for the row component to announce.
 */
import type { StatusResult } from '@renderer/components/button/status-button'
import { useAlert, useConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { useI18n } from '@renderer/components/text/use-i18n'
import { useConfigActionsSelector, useConfigStore } from '@renderer/store/config.store'
import { useHasRunningTasks } from '@renderer/store/running-work'
import { sendError, sendSuccess } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { QmFileWithClear } from './qm-file-with-clear'

const texts = I18nKey.settings.general

export function CacheFolderRow() {
  const t = useI18n()
  const alert = useAlert()
  const confirm = useConfirm()
  const { hasRunningTasks } = useHasRunningTasks()
  const cacheLocation = useConfigStore((store) => store.cacheLocation)
  const { setCacheLocation, clearCache } = useConfigActionsSelector()

  // Resolves to undefined once the alert is dismissed, so both handlers can return it directly.
  // For clearing, that value means that nothing was tried.
  async function refuse(body: string): Promise<undefined> {
    await alert({ title: I18nKey.alert.warning.title, body })
  }

  async function handleCacheLocationChange(): Promise<void> {
    if (hasRunningTasks) return refuse(texts.taskRunningWarning)
    if (!(await confirm({ title: texts.modifyCacheLocation, body: texts.modifyCacheLocationConfirm }))) return
    // Hands over the present folder, not a new one. An error of 'cancelled' is passed over in
    // silence, since the user merely changed their mind; any other failure is reported.
    const { success, error } = await setCacheLocation(cacheLocation)
    if (success) sendSuccess(texts.modifyCacheLocationSuccess, { variant: 'hud' })
    else if (error !== 'cancelled') sendError(texts.cacheDirectoryInvalid)
  }

  async function handleClearCache(): Promise<StatusResult | undefined> {
    if (hasRunningTasks) return refuse(texts.taskRunningClearWarning)
    const isWanted = await confirm({
      title: texts.clearCache,
      body: texts.clearCacheConfirm,
      actionButton: texts.clearCache,
      actionButtonVariant: 'destructive',
    })
    // Undefined rather than an error, so that a declined question brings no notification.
    if (!isWanted) return undefined
    // The default steps in when a failure comes without a reason, so the message below has
    // something to insert.
    const { success, error = I18nKey.error.pleaseTryAgain } = await clearCache()
    if (success) return { type: 'success', message: texts.clearCacheSuccess }
    return { type: 'error', message: t(texts.clearCacheFailed, { error: t(error) }) }
  }

  return (
    <QmFileWithClear
      label={texts.cacheSaveLocation}
      tooltip={texts.cacheSaveLocationTooltip}
      value={cacheLocation}
      onModify={handleCacheLocationChange}
      onClear={handleClearCache}
    />
  )
}
