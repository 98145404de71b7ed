/*
 * Renders the footer of the app dialog: tools and session status on one side, the buttons for the
 * present phase on the other. The phase is read from runningInfo in the live app store: a session
 * that is done comes first, then a live one, then the choice of a source. The buttons call either
 * that store's actions or the shared appSession. Mounting the footer also ties appSession to the
 * page, through useAppSession.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { REALTIME_APP_SAVE_MODES } from '@renderer/config/recording'
import { DevCaptureFrameRate, SessionStatusIndicator } from '@renderer/features/recording/session-status'
import { useConfigStore } from '@renderer/store/config.store'
import {
  isSourceListEmpty,
  useRealtimeAppActions,
  useRealtimeAppData,
  useRealtimeAppStore,
} from '@renderer/store/live/app.store'
import { isLiveStatus } from '@renderer/store/live/live-fields'
import { useWindowActionsSelector } from '@renderer/store/windows.store'
import { I18nKey } from '@shared/i18n/keys'
import type { Media } from '@shared/types/records'
import { RefreshCw } from 'lucide-react'
import { LiveFooterTools } from '../controls/footer-tools'
import { NoteButtons } from '../controls/note-buttons'
import { SessionButtons } from '../controls/session-buttons'
import { appSession } from './app-session'
import { getRealtimeAppUiStatus } from './ui-status'
import { useAppSession } from './use-app-session'

const texts = I18nKey.common

/** What can be done with a session that is over. */
function DoneButtons({ newMedia, isSaving }: { newMedia?: Media; isSaving: boolean }) {
  // isSaving is the session's isStopping, so the way back to the window choice shows as loading
  // until the stop is over. The note buttons need a media record and stay away until newMedia is
  // set.
  const { reset } = useRealtimeAppActions()
  const { setRealtimeAppModal } = useWindowActionsSelector()
  return (
    <>
      <QmButton
        size="md"
        variant="outline"
        label={I18nKey.realtimeApp.reselectWindow}
        loading={isSaving}
        onClick={reset}
      />
      {newMedia && (
        <NoteButtons media={newMedia} eventPrefix="realtime_app" onLeave={() => setRealtimeAppModal(false)} />
      )}
    </>
  )
}

/**
 * The order of the checks matters: isRunningDone is asked before the status, so a finished session
 * gets its closing buttons even if its status still counts as live.
 */
function PrimaryButtons() {
  const { runningInfo, selectedWindow, windowList, isLoading } = useRealtimeAppData()
  const { refreshWindowsList } = useRealtimeAppActions()
  const { status, isStarting, isStopping, isRunningDone, newMedia } = runningInfo
  if (isRunningDone) return <DoneButtons newMedia={newMedia} isSaving={isStopping} />
  if (isLiveStatus(status)) return <SessionButtons session={appSession} status={status} isStopping={isStopping} />
  // Start needs a selected window. While a start is under way the refresh is disabled, so the user
  // can't reread the list beneath it.
  return (
    <>
      {/* An empty list has a button of its own for that. */}
      {!isSourceListEmpty({ windowList, isLoading }) && (
        <QmButton
          size="md"
          variant="outline"
          label={texts.refreshList}
          leftSection={<RefreshCw size={14} />}
          loading={isLoading.spin}
          disabled={isStarting}
          data-testid="home-realtime-app-refresh-button"
          onClick={refreshWindowsList}
        />
      )}
      <QmButton
        size="md"
        label={texts.start}
        loading={isStarting}
        disabled={!selectedWindow}
        data-testid="home-realtime-app-start-button"
        onClick={() => appSession.start()}
      />
    </>
  )
}

function Status() {
  const { runningInfo, selectedWindow } = useRealtimeAppData()
  const { status, isRunningDone } = runningInfo
  const recordingTime = useRealtimeAppStore((store) => store.runningInfo.recordingTime)
  // The selector gives a boolean, so this subscription asks for a render only when the count
  // leaves zero or returns to it, not at every new value.
  const hasSound = useRealtimeAppStore((store) => store.runningInfo.recordingTimeN > 0)
  const sessionStatus = getRealtimeAppUiStatus(runningInfo, selectedWindow !== null)
  // Recorded time keeps the duration on screen when the status is no longer live: with
  // recordingTimeN at 3 it still shows, with 0 and a session that is not done it goes. An idle
  // status then hides the whole indicator.
  const showDuration = isLiveStatus(status) || isRunningDone === true || hasSound
  const { realtimeAppSaveMode, lastDetectedDisplayFrameRate } = useConfigStore()
  return (
    <>
      {(sessionStatus !== 'idle' || showDuration) && (
        <SessionStatusIndicator
          status={sessionStatus}
          duration={recordingTime || undefined}
          showDuration={showDuration}
          testId="home-realtime-app-session-status"
        />
      )}
      {isLiveStatus(status) && realtimeAppSaveMode === REALTIME_APP_SAVE_MODES.AudioAndVideo && (
        <DevCaptureFrameRate fps={lastDetectedDisplayFrameRate} testId="home-realtime-app-capture-fps" />
      )}
    </>
  )
}

export function RealtimeAppActions() {
  useAppSession()
  const data = useRealtimeAppData()
  const actions = useRealtimeAppActions()
  return (
    <>
      <div data-testid="home-realtime-app-secondary-actions" className="mr-auto flex min-w-0 items-center gap-2">
        <LiveFooterTools scope="app" data={data} actions={actions} />
        <Status />
      </div>
      <div data-testid="home-realtime-app-primary-actions" className="flex shrink-0 gap-2">
        <PrimaryButtons />
      </div>
    </>
  )
}
