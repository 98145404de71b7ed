import { showConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { useI18n } from '@renderer/components/text/use-i18n'
import { translateErrorMessage } from '@renderer/features/downloads/center/error-texts'
import { ipcAction } from '@renderer/ipc/action'
import { ipcDB } from '@renderer/ipc/db'
import { languageNamesIn } from '@renderer/services/i18n/language-names'
import { flushPendingSaves } from '@renderer/services/pending-saves'
import { useConfigStore } from '@renderer/store/config.store'
import { useMediaStore } from '@renderer/store/media.store'
import {
  useTranslateActionsSelector,
  useTranslateDataSelector,
  useTranslationJobByRunSelector,
} from '@renderer/store/translation.store'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { isJobUnderWay } from '@shared/translation/jobs'
import { TranslateService } from '@shared/translation/services'
import { type TranslationChoice, textsOf } from '@shared/types/records'
import { useEffect, useRef, useState } from 'react'
import { jobSettingsOf } from '../service/job-settings'
import type { ServiceKey } from '../service/use-service-key'
import { resolveManualTranslationAction, resolveManualTranslationNotice, type StoredTranslation } from './action-rules'

export interface NoteTranslationProps {
  /** The texts of the segments that the note shows. */
  original: string[]
  mediaId?: number
  runHistoryId?: number | null
  disabled?: boolean
}

/** A translation that would take the place of another one is asked about: the user may have corrected its lines. */
async function mayReplaceTranslation(stored: StoredTranslation, choice: TranslationChoice): Promise<boolean> {
  const { actions, replace } = I18nKey.translation
  const action = resolveManualTranslationAction(stored, choice)
  if (action !== actions.restartAll && action !== actions.retranslate) return true
  const code = stored.translationMeta?.targetLang
  const language = code && languageNamesIn(useConfigStore.getState().language)(code)
  return showConfirm({ title: replace.title, subject: language ? [language] : undefined, body: replace.body })
}

/** The translation of the note on screen: what is stored, what is under way, and what the button does. */
export function useNoteTranslation({ original, mediaId, runHistoryId }: NoteTranslationProps, serviceKey: ServiceKey) {
  const t = useI18n()
  const settings = jobSettingsOf(useTranslateDataSelector())
  const { applyManualJobUpdate, clearJob, toggleTranslationDisplay } = useTranslateActionsSelector()
  const run = useMediaStore(({ media }) => media?.currentRunHistory)
  const job = useTranslationJobByRunSelector(runHistoryId)
  const isAsking = useRef(false)
  const [failure, setFailure] = useState<{ service: TranslateService; text: string }>()

  const isShown = run?.id === runHistoryId
  const stored = {
    original,
    translation: isShown ? run?.translation : null,
    translationMeta: isShown ? run?.translationMeta : null,
  }

  const show = (message: string) =>
    setFailure({
      service: settings.service,
      text: translateErrorMessage(t, { message }).message || t(I18nKey.error.translateFailed),
    })

  // After a reload, or when the note is opened again, its job may still be running.
  useEffect(() => {
    if (!runHistoryId) return
    let isCurrent = true
    ipcAction.translation
      .getManualJobSnapshot(runHistoryId)
      .then((snapshot) => snapshot && isCurrent && applyManualJobUpdate(snapshot))
      .catch(() => {})
    return () => {
      isCurrent = false
    }
  }, [runHistoryId, applyManualJobUpdate])

  async function start(): Promise<void> {
    if (!mediaId || !runHistoryId) return
    // What was typed a moment ago, in the key field or in the transcript, counts too.
    await Promise.all([serviceKey.commit(), flushPendingSaves()])
    try {
      // The page's copy is a moment behind a translation that has just ended.
      const latest = await ipcDB.runHistory.getOne(runHistoryId)
      isAsking.current = true
      const isWanted = await mayReplaceTranslation({ ...latest, original: textsOf(latest) }, settings).finally(() => {
        isAsking.current = false
      })
      if (!isWanted) return
      setFailure(undefined)
      if (job?.status === 'failed') clearJob(job.id)
      const snapshot = await ipcAction.translation.startManualNoteJob({
        ...settings,
        scope: 'note',
        mediaId,
        runHistoryId,
        sourceTexts: original,
      })
      applyManualJobUpdate(snapshot)
      // Only now: whoever hides the lines while they come in wants them hidden.
      toggleTranslationDisplay(true)
    } catch (error) {
      show(tryGetErrorMessage(error))
    }
  }

  async function stop(): Promise<void> {
    const snapshot = job && (await ipcAction.translation.cancelManualJob(job.id))
    if (snapshot) applyManualJobUpdate(snapshot)
  }

  const isUnderWay = job !== undefined && isJobUnderWay(job)
  return {
    job,
    isUnderWay,
    /** Whether a question stands over the panel, which must not go for that. */
    isAsking: () => isAsking.current,
    /** Of the chosen service; one that was tried before says nothing about it. */
    errorText: failure?.service === settings.service ? failure.text : undefined,
    /** Once it has been read here, the failure needs no mark elsewhere. */
    readFailure() {
      if (job?.status !== 'failed') return setFailure(undefined)
      show(job.errorMessage ?? '')
      clearJob(job.id)
    },
    canStart:
      serviceKey.isUsable &&
      settings.yandexFolderId !== '' &&
      (settings.service !== TranslateService.OpusMT || settings.modelKey !== null),
    actionLabel: resolveManualTranslationAction(stored, settings),
    notice: isUnderWay ? null : resolveManualTranslationNotice(stored, settings),
    act: isUnderWay ? stop : start,
  }
}
