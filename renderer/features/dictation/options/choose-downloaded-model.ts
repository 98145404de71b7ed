/*
 * Moves the dictation setting to a downloaded model when the one it names is not among them.
 */
import { resolveDefaultTranscribeSelection } from '@renderer/features/transcribe/values/default-values'
import { downloadedSpeechModels } from '@renderer/store/config/config-data'
import { useConfigStore } from '@renderer/store/config.store'
import { useDictationConfigStore } from '@renderer/store/dictation/dictation-config.store'

/** The user may have deleted the chosen model, or never have had it. */
export function chooseDownloadedModel(): void {
  const settings = useConfigStore.getState()
  const models = downloadedSpeechModels(settings)
  const { general, actions } = useDictationConfigStore.getState()
  // With nothing downloaded the setting stays as it is, since there is no model to move it to.
  if (models.length === 0 || models.includes(general.model)) return
  actions.setModel(resolveDefaultTranscribeSelection(settings).model)
}
