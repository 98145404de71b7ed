/*
 * Lets the user try the chosen translation service on a short text in a popover. The hook starts a
 * manual job with the scope "test" and puts the returned snapshot in the translation store, from
 * which progress and result are then read. Problems found before or while starting have no job to
 * hold them, so they are kept in local state. The view merges both kinds into one error text and
 * uses the same button to start and to cancel.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { QmHelp } from '@renderer/components/frame/qm-help'
import { QmTextarea } from '@renderer/components/input/textarea'
import { Popover, PopoverContent, PopoverTrigger } from '@renderer/components/overlay/popover'
import { useI18n } from '@renderer/components/text/use-i18n'
import { ipcAction } from '@renderer/ipc/action'
import { OBS_LOGGER } from '@renderer/services/log'
import {
  useActiveTestTranslationJobSelector,
  useTranslateActionsSelector,
  useTranslateDataSelector,
} from '@renderer/store/translation.store'
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { Check, FlaskConical, TriangleAlert } from 'lucide-react'
import { useState } from 'react'
import { jobSettingsOf } from '../service/job-settings'
import { hasVisibleTranslationText } from '../service/test-service-key'
import type { ServiceKey } from '../service/use-service-key'

const { test: texts, messages, actions } = I18nKey.translation

function useTranslationTest(serviceKey: ServiceKey) {
  const job = useActiveTestTranslationJobSelector()
  const settings = jobSettingsOf(useTranslateDataSelector())
  const { applyManualJobUpdate, clearTestJob } = useTranslateActionsSelector()
  // Holds a translation key or a plain message, and an empty string means that nothing stands in
  // the way.
  const [refusal, setRefusal] = useState('')
  const isRunning = job?.status === 'running'

  // Gives the text key of the first thing that is missing, or an empty string when the job may
  // start. The API key is checked before the folder.
  function obstacle(): string {
    if (!serviceKey.isUsable) return messages.enterApiKey
    // The comparison is with the empty string alone, so settings whose folder id is undefined
    // pass.
    return settings.yandexFolderId === '' ? messages.enterFolderId : ''
  }

  async function run(text: string): Promise<void> {
    // While a job runs, the click means cancel. The answer may hold no snapshot, and then the
    // store is left as it is.
    if (isRunning) {
      const snapshot = await ipcAction.translation.cancelManualJob(job.id)
      if (snapshot) applyManualJobUpdate(snapshot)
      return
    }
    // The old job goes first, so that its result or error does not stay beside a new refusal.
    // Setting the refusal also clears the previous one when nothing is missing.
    clearTestJob()
    setRefusal(obstacle())
    if (obstacle()) return
    // The key is committed before the job starts, so a key that was just typed is stored by the
    // time the service is called.
    await serviceKey.commit()
    try {
      // The scope comes after the spread settings and so cannot be overwritten by them. The text
      // goes in as a list of one, because a job takes several source texts.
      const snapshot = await ipcAction.translation.startManualTestJob({
        ...settings,
        scope: 'test',
        sourceTexts: [text.trim()],
      })
      applyManualJobUpdate(snapshot)
    } catch (thrown) {
      const error = tryGetErrorMessage(thrown)
      OBS_LOGGER.error({ event: 'translation.test.failed', message: 'Translation test failed', extra: { error } })
      // A failed start leaves no job in the store, so the message has to be kept here. An empty
      // message falls back to the general text.
      setRefusal(error || texts.error)
    }
  }

  const result = job?.resultTexts?.join('\n').trim() ?? ''
  // A job can complete without any visible text, for example with only blanks, and that is shown
  // as an error instead of an empty success.
  const isEmpty = job?.status === 'completed' && !hasVisibleTranslationText(result)
  const failure = job?.status === 'failed' ? job.errorMessage || texts.error : isEmpty ? texts.error : ''
  // A refusal outranks a job's failure. Progress is rounded for display, so 41.6 becomes 42, and
  // it is 0 without a job.
  return { run, isRunning, progress: Math.round(job?.progress ?? 0), result, error: refusal || failure }
}

function Outcome({ result, error }: { result: string; error: string }) {
  const t = useI18n()
  // The error decides everything in this box: icon, colours, the role for screen readers, and
  // which text is shown. A result that exists beside an error is hidden.
  const Icon = error ? TriangleAlert : Check
  return (
    <div className="space-y-1.5">
      <p className="font-medium text-xs">{t(texts.resultTitle)}:</p>
      <div
        role={error ? 'alert' : 'status'}
        className={cn(
          'flex max-h-40 gap-2 overflow-y-auto rounded-md px-2.5 py-2 text-xs',
          error ? 'bg-destructive/10 text-destructive' : 'bg-muted',
        )}
      >
        <Icon size={14} className={cn('mt-px shrink-0', !error && 'text-success')} />
        <p className="can-select min-w-0 whitespace-pre-wrap wrap-anywhere">{error ? t(error) : result}</p>
      </div>
    </div>
  )
}

/**
 * The text belongs to the parent, so it survives the closing of the popover.
 */
interface TranslationTestProps {
  serviceKey: ServiceKey
  text: string
  setText: (text: string) => void
}

/** Tries the chosen service on a text of the user's own. */
export function TranslationTest({ serviceKey, text, setText }: TranslationTestProps) {
  const t = useI18n()
  const { run, isRunning, progress, result, error } = useTranslationTest(serviceKey)
  return (
    <div className="flex min-h-8 items-center justify-between gap-6">
      <QmHelp label={texts.title} desc={texts.description} />
      <Popover>
        <PopoverTrigger
          render={
            <QmTooltipButton
              size="sm"
              variant="outline"
              leftSection={<FlaskConical size={14} />}
              label={I18nKey.common.test}
              tooltip={texts.buttonTooltip}
            />
          }
        />
        <PopoverContent align="end" aria-label={t(texts.title)} className="w-88 space-y-3">
          <QmTextarea
            hideLabel
            label={texts.title}
            placeholder={texts.inputPlaceholder}
            value={text}
            onChange={setText}
          />
          <div className="flex items-center justify-between gap-3">
            <span className="text-muted-foreground text-xs tabular-nums">
              {text && `${text.length} ${t(texts.characters)}`}
            </span>
            <QmButton size="sm" disabled={!isRunning && !text.trim()} onClick={() => run(text)}>
              {isRunning ? `${t(actions.cancelRemaining)}${progress ? ` ${progress}%` : ''}` : t(texts.buttonText)}
            </QmButton>
          </div>
          {(result || error) && <Outcome result={result} error={error} />}
        </PopoverContent>
      </Popover>
    </div>
  )
}
