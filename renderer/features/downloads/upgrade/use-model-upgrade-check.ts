/*
 * Decides whether the upgrade dialog is needed and carries out the cleanup that it confirms. The
 * check asks the main process about the model folder, and the stored flag isFirstTimeOpenV2 says
 * whether that question is still open. The flag is cleared when no old models are found or when
 * their cleanup has succeeded. Both operations report their outcome to the log's collector and
 * turn errors into a result or a notice instead of throwing them.
 */
import { ipcAction } from '@renderer/ipc/action'
import { observeOperation } from '@renderer/services/log'
import { useConfigActionsSelector, useConfigStore } from '@renderer/store/config.store'
import { sendError } from '@renderer/utils/notification'
import { tryGetErrorMessage } from '@shared/log/errors'
import { useCallback, useState } from 'react'

const resultOf = (hasLegacyModels: boolean) => ({ needsUpgrade: hasLegacyModels, hasLegacyModels })

/** Looks, once for each installation, for streaming models in a format that no engine runs any more. */
export function useModelUpgradeCheck() {
  const isFirstTimeOpenV2 = useConfigStore((config) => config.isFirstTimeOpenV2)
  const modelSaveLocation = useConfigStore((config) => config.modelSaveLocation)
  const { setIsFirstTimeOpenV2 } = useConfigActionsSelector()
  const [showUpgradeModal, setShowUpgradeModal] = useState(false)
  const [upgradeCheckResult, setUpgradeCheckResult] = useState<ReturnType<typeof resultOf>>()

  const checkForUpgrade = useCallback(
    () =>
      observeOperation({
        event: 'model.upgrade.check',
        context: { isFirstTimeOpenV2, modelSaveLocation },
        handler: async (collector) => {
          // With the flag cleared the main process is not asked, and upgradeCheckResult stays as
          // it was.
          if (!isFirstTimeOpenV2) {
            collector.end({ status: 'cancel', message: 'Upgrade check skipped' })
            return resultOf(false)
          }
          try {
            const needsUpgrade = await ipcAction.file.checkLegacyNCNNModels(modelSaveLocation)
            setUpgradeCheckResult(resultOf(needsUpgrade))
            // The flag stays set while the dialog is open, so quitting before the cleanup leads to
            // a new check at the next start.
            if (needsUpgrade) setShowUpgradeModal(true)
            else setIsFirstTimeOpenV2(false)
            const message = needsUpgrade ? 'Legacy models detected' : 'No legacy models detected'
            collector.end({ status: 'success', message, context: { needsUpgrade } })
            return resultOf(needsUpgrade)
          } catch (error) {
            // The flag stays, so the next start asks again.
            const extra = { error: tryGetErrorMessage(error) }
            collector.end({ status: 'fail', message: 'Failed to check legacy models', extra })
            // This false means only that no dialog is called for. The state upgradeCheckResult is
            // not touched, so it does not claim that the folder was looked at.
            return resultOf(false)
          }
        },
      }),
    [isFirstTimeOpenV2, modelSaveLocation, setIsFirstTimeOpenV2],
  )

  const handleUpgradeConfirm = useCallback(
    () =>
      observeOperation({
        event: 'model.upgrade.confirm',
        context: { modelSaveLocation },
        handler: async (collector) => {
          try {
            // The deletion has to come first: if it throws, the two lines after it are skipped,
            // and the dialog remains for another try.
            await ipcAction.file.cleanupLegacyModels(modelSaveLocation)
            setIsFirstTimeOpenV2(false)
            setShowUpgradeModal(false)
            collector.end({ status: 'success', message: 'Legacy models cleaned up' })
          } catch (thrown) {
            const error = tryGetErrorMessage(thrown)
            sendError(error)
            collector.end({ status: 'fail', message: 'Failed to clean up legacy models', extra: { error } })
          }
        },
      }),
    [modelSaveLocation, setIsFirstTimeOpenV2],
  )

  return { showUpgradeModal, upgradeCheckResult, checkForUpgrade, handleUpgradeConfirm }
}
