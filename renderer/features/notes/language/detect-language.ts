/*
 * Finds out which language is spoken in a note and stores the answer. The exported function checks
 * that the note is free, has its file and has a run with a model, then settles on a model that can
 * detect, listens, and writes the result to the note and perhaps to its run. The set of note ids
 * in the media store marks the work in progress, from just before the listening until the
 * `finally`. Each way to fail that is foreseen here ends in a warning or an offer, not in an
 * exception.
 */
import { i18nT } from '@renderer/components/text/use-i18n'
import { languageForModel } from '@renderer/config/model-rules'
import { checkModelFileExists } from '@renderer/features/transcribe/values/model-files'
import { ipcAction } from '@renderer/ipc/action'
import { ipcDB } from '@renderer/ipc/db'
import { OBS_LOGGER } from '@renderer/services/log'
import { offerModelSettings } from '@renderer/services/use-check-model'
import { useConfigStore } from '@renderer/store/config.store'
import { useMediaStore } from '@renderer/store/media.store'
import { taskStateOfMedia } from '@renderer/store/tasks.store'
import { hasNoteFile } from '@renderer/utils/ensure-file-exists'
import { sendSuccess, sendWarning } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import type { WhisperLanguage, WhisperModel } from '@shared/types/enums'
import type { LightMedia } from '@shared/types/records'
import { resolveLanguageDetectModel } from './detection-model'
import { isLanguageMismatch } from './use-language-label'

/** Says when another model stands in, and offers the way to a download when there is none. */
async function resolveLanguageDetectModelForNote(
  mediaId: number,
  requestedModel: string,
): Promise<WhisperModel | null> {
  const { downloadedModels } = useConfigStore.getState()
  const choice = await resolveLanguageDetectModel({
    requestedModel,
    downloadedModels,
    modelExists: checkModelFileExists,
  })
  OBS_LOGGER.info({
    event: 'note_menu.detect_language',
    message: 'Language detect model resolved',
    context: { mediaId, requestedModel, ...choice },
  })
  // A null model ends the whole detection: the caller returns without a message, as the offer has
  // been made here.
  const model = choice.resolvedModel
  if (!model) await offerModelSettings()
  // The requested model can come back as its own fallback, because its file is looked for again
  // among the downloaded ones. Nothing has been replaced then, so there is no warning.
  if (choice.fallbackUsed && model !== requestedModel) {
    sendWarning(i18nT(I18nKey.warning.languageDetectFallbackModel, { model }))
  }
  return model
}

/** Nothing is heard of a file that the note no longer has: its WAV goes with a rebind, and a late answer is dropped. */
async function hearLanguage({ id, filePath }: LightMedia, model: WhisperModel): Promise<WhisperLanguage | undefined> {
  const answer = await ipcAction.whisperTranscribe.detectLanguage(id, await ipcDB.media.ensureWavCache(id), model)
  if (answer && (await ipcDB.media.getOne(id)).filePath === filePath) return answer.language as WhisperLanguage
}

/** The note keeps the language that was heard. So does its current run, for the next one, if the model can take it. */
export async function detectNoteLanguage(media: LightMedia, labelOf: (code: string) => string): Promise<unknown> {
  const { id, currentRunHistoryId: runId } = media
  const { detectingLanguageMediaIds, actions } = useMediaStore.getState()
  // A second request for the same note, or one during a task on it, ends silently.
  if (detectingLanguageMediaIds.has(id) || taskStateOfMedia(id)) return
  if (!(await hasNoteFile(id, media.filePath))) return sendWarning(I18nKey.error.fileNotExist.title)
  // The entry in the list may come without its run's parameters. They are then fetched by the run
  // id.
  const listed = media.currentRunHistory?.params
  const params = listed?.model || !runId ? listed : (await ipcDB.runHistory.getOne(runId))?.params
  if (!params?.model) return sendWarning(I18nKey.warning.noTranscriptionHistory)
  const model = await resolveLanguageDetectModelForNote(id, params.model)
  if (!model) return

  // Set only after the checks, so that the early returns above have no mark to clear.
  actions.startDetectingLanguage(id)
  try {
    const language = await hearLanguage(media, model)
    // An answer dropped because the file changed also arrives here as undefined, and gets the same
    // warning.
    if (!language) return sendWarning(I18nKey.error.languageDetectionFailed)
    // The run takes the language only if its own model, not the one that listened, leaves it
    // unchanged.
    const isForRun = languageForModel(params.model, language) === language
    if (runId && isForRun) await ipcDB.runHistory.updateParams(runId, { language })
    await ipcDB.media.updateDetectedLanguage(id, language)
    await actions.refreshListAfter(id)
    const { languageDetected, languageDetectedAndUpdated } = I18nKey.success
    // `params` still holds the values from before the update. A run set to `en` with `ja` heard
    // reports an update; one set to `auto` reports only the detection.
    const isUpdated = isForRun && isLanguageMismatch(params.language, language)
    sendSuccess(i18nT(isUpdated ? languageDetectedAndUpdated : languageDetected, { language: labelOf(language) }))
  } finally {
    // Runs after an exception too; otherwise the note would stay marked and refuse every later
    // request.
    actions.stopDetectingLanguage(id)
  }
}
