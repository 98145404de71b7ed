import { ipcAction } from '@renderer/ipc/action'
import { useListenIPC } from '@renderer/ipc/listen'
import { OBS_LOGGER } from '@renderer/services/log'
import { useTranslationStore } from '@renderer/store/translation.store'
import { notifyIpcResultError } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { isSameOpusModel } from '@shared/translation/opus-mt'
import { TranslateService } from '@shared/translation/services'
import { IpcMainSendType } from '@shared/types/ipc'
import { useEffect } from 'react'

type Choice = Pick<
  ReturnType<typeof useTranslationStore.getState>,
  'enabledOpusMTModel' | 'translateService' | 'opusMTModel' | 'sourceLang' | 'targetLang'
>

const isSameChoice = (one: Choice, other: Choice) =>
  one.enabledOpusMTModel === other.enabledOpusMTModel &&
  one.translateService === other.translateService &&
  isSameOpusModel(one.opusMTModel, other.opusMTModel)

const warn = (event: string, message: string) => (error: unknown) =>
  OBS_LOGGER.warn({ event, message, extra: { errMsg: tryGetErrorMessage(error) } })

/** Loads the model that was chosen, so that the first translation need not wait. `before` is what was chosen until now. */
async function prepareModel(choice: Choice, before?: Choice): Promise<void> {
  const { enabledOpusMTModel, translateService, opusMTModel } = choice
  if (!enabledOpusMTModel) {
    const { status } = useTranslationStore.getState().opusMtRuntimeState
    if (status === 'active' || status === 'error') await ipcAction.translation.releaseOpusMtWorker()
    return
  }
  if (translateService !== TranslateService.OpusMT || !opusMTModel) return
  const answer = await ipcAction.translation.ensureOpusMtWorker(opusMTModel)
  if (answer.type === 'success' || answer.message !== I18nKey.translation.opusMT.messages.switchBlockedBusy) return
  // Another model is at work, and the choice goes back to what it was.
  if (!before || !isSameChoice(useTranslationStore.getState(), choice)) return
  const { sourceLang, targetLang } = before
  useTranslationStore.setState({
    translateService: before.translateService,
    opusMTModel: before.opusMTModel,
    sourceLang,
    targetLang,
  })
  notifyIpcResultError(answer, { level: 'warning' })
}

/** Keeps this window's view of the loaded model in step with the main process. */
export function useLocalModelState() {
  const { applyRuntimeState } = useTranslationStore((store) => store.actions)
  useListenIPC(IpcMainSendType.TranslationOpusMtRuntimeStateChanged, applyRuntimeState, [], true)
  useEffect(() => {
    ipcAction.translation
      .getOpusMtRuntimeState()
      .then(applyRuntimeState)
      .catch(warn('translation.worker.state.failed', 'The state of the local model is unknown'))
  }, [applyRuntimeState])
  return useTranslationStore((store) => store.opusMtRuntimeState)
}

/** For the main window's whole life: a chosen model is loaded, and one that is switched off leaves the memory. */
export function useInitTranslationWorker(): void {
  useLocalModelState()
  useEffect(() => {
    // Keys in the settings of an earlier version are gone from there with the next change.
    const { reloadServiceKeys } = useTranslationStore.getState().actions
    reloadServiceKeys().catch(warn('translation.keys.failed', 'The keys could not be handed over'))
    const report = warn('translation.worker.ensure.failed', 'The local model could not follow the choice')
    prepareModel(useTranslationStore.getState()).catch(report)
    return useTranslationStore.subscribe((choice, before) => {
      if (!isSameChoice(choice, before)) prepareModel(choice, before).catch(report)
    })
  }, [])
}
