/*
 * Shows the cards of the home page and starts what each stands for. The list pairs texts and icon
 * with an action, and Card runs that action while it shows a spinner and ignores further clicks.
 * File cards go to the chooser, while capture cards must first pass the model check and then the
 * permission check. Failures of an action come together in Card, which reports them.
 */
import { Badge } from '@renderer/components/display/badge'
import { LoadingSpinner } from '@renderer/components/display/loading-spinner'
import { useI18n } from '@renderer/components/text/use-i18n'
import { openDictation } from '@renderer/features/dictation/open-dictation'
import { ANALYTICS_EVENT, trackAnalyticsEvent } from '@renderer/services/analytics'
import type { HomePermission } from '@renderer/services/permissions'
import { checkHaveDownloadedModel } from '@renderer/services/use-check-model'
import { ensureHomePermissionsOrGuide } from '@renderer/store/permission-guide.store'
import { useWindowActionsSelector } from '@renderer/store/windows.store'
import { showFailure } from '@renderer/utils/show-failure'
import { I18nKey } from '@shared/i18n/keys'
import type { LucideIcon } from 'lucide-react'
import { AppWindow, Captions, FileAudio, Files, Keyboard, Mic, ScanText, Volume2 } from 'lucide-react'
import { useState } from 'react'
import { chooseFilesForTranscription } from './open-files'

interface MainCard {
  /**
   * Serves as the React key and in the test id. The id sent to analytics is given separately and
   * may differ: the card real-time counts as realtime_microphone.
   */
  id: string
  texts: { title: string; desc: string }
  icon: LucideIcon
  isBeta?: boolean
  /**
   * Has to return a promise, because Card attaches its catch to the result.
   */
  onClick(): Promise<void>
}

const countClick = (cardId: string) => trackAnalyticsEvent(ANALYTICS_EVENT.HOME_MAIN_CARD_CLICK, { card_id: cardId })

/**
 * Makes no check of its own, since chooseFilesForTranscription looks for a model before it opens
 * the chooser.
 */
function chooseFiles(cardId: string, multiple: boolean): Promise<void> {
  countClick(cardId)
  return chooseFilesForTranscription({ multiple })
}

/** Opens a dialog that captures sound. Without the permission the guide comes first, and then goes on from here. */
async function openCapture(cardId: string, required: HomePermission[], open: (isOpen: boolean) => void): Promise<void> {
  countClick(cardId)
  // The model comes before the permissions, so nobody is led through the guide for a dialog that
  // could not be used yet.
  if (!(await checkHaveDownloadedModel())) return
  // If something is missing, this resolves to false while the guide is open, so the card stops
  // being busy. The retry runs the whole function again and opens the dialog only when its checks
  // pass.
  if (await ensureHomePermissionsOrGuide(required, () => openCapture(cardId, required, open))) open(true)
}

function useMainCards(): MainCard[] {
  const actions = useWindowActionsSelector()
  const { files, batch, recording, realTime, recordApp, realTimeApp, global, dictation } = I18nKey.home.mainCards
  return [
    { id: 'files', texts: files, icon: FileAudio, onClick: () => chooseFiles('files', false) },
    { id: 'batch', texts: batch, icon: Files, onClick: () => chooseFiles('batch', true) },
    {
      id: 'recording',
      texts: recording,
      icon: Mic,
      // The setter is handed over uncalled. It gets true once the checks have passed, and closing
      // the dialog is not done from here.
      onClick: () => openCapture('recording', ['microphone'], actions.setRecordMicroModal),
    },
    {
      id: 'real-time',
      texts: realTime,
      icon: Captions,
      onClick: () => openCapture('realtime_microphone', ['microphone'], actions.setRealtimeMicrophoneModal),
    },
    {
      id: 'record-app',
      texts: recordApp,
      icon: AppWindow,
      onClick: () => openCapture('record_app', ['screenRecording'], actions.setRecordAppModal),
    },
    {
      id: 'real-time-app',
      texts: realTimeApp,
      icon: ScanText,
      // Both permissions are required, so granting one of them leaves the guide open for the
      // other.
      onClick: () => openCapture('realtime_app', ['screenRecording', 'microphone'], actions.setRealtimeAppModal),
    },
    {
      id: 'global',
      texts: global,
      icon: Volume2,
      isBeta: true,
      onClick: () => openCapture('global_realtime', ['screenRecording', 'microphone'], actions.setGlobalModal),
    },
    {
      id: 'dictation',
      texts: dictation,
      icon: Keyboard,
      // Goes without openCapture, so no model or permission is checked here before openDictation
      // is called.
      async onClick() {
        countClick('dictation')
        await openDictation()
      },
    },
  ]
}

function Card({ id, texts, icon: Icon, isBeta, onClick }: MainCard) {
  const t = useI18n()
  const [isBusy, setIsBusy] = useState(false)

  async function start() {
    setIsBusy(true)
    // The catch stands before the reset, so a failed action also frees the card for another click.
    await onClick().catch(showFailure)
    setIsBusy(false)
  }

  return (
    <button
      type="button"
      data-testid={`home-card-${id}`}
      aria-busy={isBusy}
      onClick={isBusy ? undefined : start}
      className="qm-motion-highlight flex items-center gap-3 rounded-xl border bg-card px-3.5 py-3 text-left shadow-xs hover:border-primary/50"
    >
      <span className="grid size-9 shrink-0 place-items-center rounded-lg bg-primary/10 text-primary">
        {isBusy ? <LoadingSpinner /> : <Icon size={20} />}
      </span>
      <span className="min-w-0 flex-1">
        <span className="flex items-center gap-2">
          <span className="wrap-break-word min-w-0 font-medium leading-tight">{t(texts.title)}</span>
          {isBeta && (
            <Badge size="xs" variant="pill">
              Beta
            </Badge>
          )}
        </span>
        <span className="mt-0.5 line-clamp-2 text-muted-foreground text-xs">{t(texts.desc)}</span>
      </span>
    </button>
  )
}

/**
 * The cards are built on each render, but their ids stay the same, so a card keeps its busy state.
 */
export function MainCards() {
  const cards = useMainCards()
  return (
    <div className="grid grid-cols-2 gap-3 lg:grid-cols-3">
      {cards.map((card) => (
        <Card key={card.id} {...card} />
      ))}
    </div>
  )
}
