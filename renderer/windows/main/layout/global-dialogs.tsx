/*
 * Gathers the app's dialogs in one place, beside each other and apart from the page that asks for
 * them. The usual path is a small wrapper that reads an open flag from a store or its own state,
 * passes it to OnceOpened and puts a lazily loaded dialog inside. Some dialogs also get the flag
 * and a way to close from here, others receive no props. The component that lists them reads no
 * state itself, so a changed flag concerns just the wrapper that reads it.
 */
import { CONFIG } from '@renderer/config/config'
import { useFeedbackStore } from '@renderer/features/account/feedback/feedback.store'
import { UserInfoModal } from '@renderer/features/account/user-info-modal'
import { useBatchTranscribeStore } from '@renderer/features/batch/batch.store'
import { useModelUpgradeCheck } from '@renderer/features/downloads/upgrade/use-model-upgrade-check'
import { DownloaderDialog } from '@renderer/features/link/dialogs/downloader-dialog'
import { loadSettingPage } from '@renderer/features/settings/load-setting-page'
import { TranscribeParamsModal } from '@renderer/features/transcribe/dialog/transcribe-params-modal'
import { AppUpdater } from '@renderer/features/updater/app-updater'
import { useHomePermissionGuideStore } from '@renderer/store/permission-guide.store'
import { useRecordingRecoveryStore } from '@renderer/store/recording/recovery.store'
import { useWatchStore } from '@renderer/store/watch.store'
import { useModalDataSelector, useWindowActionsSelector, useWindowsStore } from '@renderer/store/windows.store'
import { GlobalEvent, TaskRunningAction } from '@renderer/utils/global-event'
import { SettingPageLoadingFallback } from '@renderer/windows/main/router/loading-fallbacks'
import { SettingTabType } from '@shared/types/enums'
import { lazy, Suspense, startTransition, useEffect, useState } from 'react'
import { OnceOpened } from './once-opened'

/**
 * One second after mounting, which keeps the check out of the first moments of the start.
 */
const LEGACY_MODEL_CHECK_DELAY_MS = 1000

/**
 * The lazy dialogs below share this form: the import starts when React first renders the
 * component, and the named export is passed on as the default that lazy expects. They have to be
 * declared at module level, since a lazy component made during a render would be a new type each
 * time and lose its state.
 */
const BatchTranscribeModal = lazy(async () => ({
  default: (await import('@renderer/features/batch/batch-transcribe-modal')).BatchTranscribeModal,
}))
const DictationModal = lazy(async () => ({
  default: (await import('@renderer/features/dictation/home/dictation-modal')).DictationModal,
}))
const TaskRunningModal = lazy(async () => ({
  default: (await import('@renderer/features/tasks/task-running-modal')).TaskRunningModal,
}))
const ModelUpgradeModal = lazy(async () => ({
  default: (await import('@renderer/features/downloads/upgrade/model-upgrade-modal')).ModelUpgradeModal,
}))
const HomePermissionGuideContainer = lazy(async () => ({
  default: (await import('@renderer/features/home/readiness/permission-guide')).HomePermissionGuideContainer,
}))
const QmRecordMicrophone = lazy(async () => ({
  default: (await import('@renderer/features/recording/voice/record-microphone')).QmRecordMicrophone,
}))
const QmRecordApp = lazy(async () => ({
  default: (await import('@renderer/features/recording/film/record-app')).QmRecordApp,
}))
const QmRealtimeMicrophoneModal = lazy(async () => ({
  default: (await import('@renderer/features/live/microphone/realtime-microphone')).QmRealtimeMicrophoneModal,
}))
const QmRealtimeApp = lazy(async () => ({
  default: (await import('@renderer/features/live/app/realtime-app')).QmRealtimeApp,
}))
const GlobalRealtimeModal = lazy(async () => ({
  default: (await import('@renderer/features/live/system/modal')).GlobalRealtimeModal,
}))
const RecordingRecoveryDialog = lazy(async () => ({
  default: (await import('@renderer/features/recording/recovery/recording-recovery-dialog')).RecordingRecoveryDialog,
}))
const WhatsNewModal = lazy(async () => ({
  default: (await import('@renderer/features/updater/whats-new-modal')).WhatsNewModal,
}))
const StartupNewFilesDialog = lazy(async () => ({
  default: (await import('@renderer/features/watch/choices/dialogs')).StartupNewFilesDialog,
}))
const FeedbackCenterModal = lazy(async () => ({
  default: (await import('@renderer/features/account/feedback/feedback-center-modal')).FeedbackCenterModal,
}))
const PerformanceBenchmark = lazy(async () => ({
  default: (await import('@renderer/features/benchmark/screen/benchmark-modal')).PerformanceBenchmark,
}))
const DictationHistoryModal = lazy(async () => ({
  default: (await import('@renderer/features/dictation/history/dictation-history-modal')).DictationHistoryModal,
}))
/**
 * Needs no mapping, as loadSettingPage resolves to a module with a default export. SettingsDialog
 * asks the same loader for its cached result.
 */
const SettingPage = lazy(loadSettingPage)

/**
 * Reads the flag in a component of its own, so that opening the guide does not redraw the other
 * dialogs.
 */
function PermissionGuide() {
  const opened = useHomePermissionGuideStore((store) => store.opened)
  return (
    <OnceOpened opened={opened}>
      <HomePermissionGuideContainer />
    </OnceOpened>
  )
}

/**
 * Looks for a model upgrade shortly after the start and offers it in a dialog. The hook owns the
 * check, the flag and the confirmation. This component adds the delay and the way to the settings.
 */
function LegacyModelCheck() {
  const { showUpgradeModal, checkForUpgrade, handleUpgradeConfirm } = useModelUpgradeCheck()
  const { openSettingModal } = useWindowActionsSelector()
  // Depends on the identity of checkForUpgrade. If that changes before the second is over, the
  // wait starts anew, and if it changes later, another check is scheduled.
  useEffect(() => {
    const timer = setTimeout(checkForUpgrade, LEGACY_MODEL_CHECK_DELAY_MS)
    return () => clearTimeout(timer)
  }, [checkForUpgrade])

  // Opens the settings on the downloads tab first, so the user is already there when the confirmed
  // upgrade begins. The handler's result is returned, which lets the dialog wait for it if it is a
  // promise.
  function confirm() {
    openSettingModal(SettingTabType.Downloads)
    return handleUpgradeConfirm()
  }

  return (
    <OnceOpened opened={showUpgradeModal}>
      <ModelUpgradeModal open={showUpgradeModal} onConfirm={confirm} />
    </OnceOpened>
  )
}

function BatchDialog() {
  // Its code is fetched while the files are checked. Else all of it would be drawn in one turn when that arrives.
  const isWanted = useBatchTranscribeStore((store) => store.opened || store.isLoading)
  // Mounted does not mean shown: with isLoading true and opened false, the wrapper already gets
  // true. The dialog receives no props, so whether it is visible is not settled here.
  return (
    <OnceOpened opened={isWanted}>
      <BatchTranscribeModal />
    </OnceOpened>
  )
}

/**
 * Keeps its open state locally and is opened by a global event, so a sender needs no access to
 * this component.
 */
function TaskCenter() {
  const [opened, setOpened] = useState(false)
  // Subscribes once for the life of the component. The empty list is enough because React keeps
  // setOpened the same between renders.
  useEffect(() => {
    // It often takes the batch dialog's place. Drawing both changes in one turn would hold the window up.
    const open = () => startTransition(() => setOpened(true))
    // What addListener returns becomes the effect's cleanup, so it must be the function that
    // removes the listener. Without it, a remount would leave the old listener behind.
    return GlobalEvent.instance.addListener(TaskRunningAction.SHOW_TASK_MODAL, open)
  }, [])
  // Closing sets the flag directly, not as a transition, so it answers the click at once.
  return (
    <OnceOpened opened={opened}>
      <TaskRunningModal opened={opened} onClose={() => setOpened(false)} />
    </OnceOpened>
  )
}

/** Once preloaded, it opens without a loading step. The choice holds for good, or the dialog would be made anew. */
function SettingsDialog() {
  // The initializer is a function that returns a component. A component passed to useState
  // directly would itself be called as the initializer. With a cached module the page renders
  // straight away, otherwise the lazy one takes its place.
  const [Page] = useState(() => loadSettingPage.getCached()?.default ?? SettingPage)
  // A boundary of its own: while the lazy page loads, the settings fallback appears here and the
  // dialogs beside it stay as they are.
  return (
    <Suspense fallback={<SettingPageLoadingFallback />}>
      <Page />
    </Suspense>
  )
}

/**
 * The flag is read out here and the page is chosen inside, so the cache is asked when
 * SettingsDialog mounts, not when this wrapper does.
 */
function Settings() {
  const opened = useWindowsStore((store) => store.settingModal)
  return (
    <OnceOpened opened={opened}>
      <SettingsDialog />
    </OnceOpened>
  )
}

/**
 * The store owns the flag. Closing writes false back to it, which also lets the dialog for new
 * files in watched folders take its turn.
 */
function WhatsNew() {
  const opened = useWindowsStore((store) => store.whatsNewModal)
  const { setWhatsNewModal } = useWindowActionsSelector()
  return (
    <OnceOpened opened={opened}>
      <WhatsNewModal open={opened} onClose={() => setWhatsNewModal(false)} />
    </OnceOpened>
  )
}

/**
 * Microphone recording, app recording and recovery are three separate dialogs with separate flags,
 * so nothing here keeps two from being open together.
 */
function Recordings() {
  const { recordMicroModal, recordAppModal } = useModalDataSelector()
  // Comes from the recovery store, not from the window flags. The dialog for new files watches the
  // same value.
  const isRecoveryOpen = useRecordingRecoveryStore((store) => store.isDialogOpen)
  return (
    <>
      <OnceOpened opened={recordMicroModal}>
        <QmRecordMicrophone />
      </OnceOpened>
      <OnceOpened opened={recordAppModal}>
        <QmRecordApp />
      </OnceOpened>
      <OnceOpened opened={isRecoveryOpen}>
        <RecordingRecoveryDialog />
      </OnceOpened>
    </>
  )
}

/**
 * The live counterparts of the recording dialogs, for the microphone, an app and the global
 * session. Each has its own flag among the window store's modal data and gets no props from here.
 */
function LiveTranscription() {
  const { realtimeMicrophoneModal, realtimeAppModal, globalRealtimeModal } = useModalDataSelector()
  return (
    <>
      <OnceOpened opened={realtimeMicrophoneModal}>
        <QmRealtimeMicrophoneModal />
      </OnceOpened>
      <OnceOpened opened={realtimeAppModal}>
        <QmRealtimeApp />
      </OnceOpened>
      <OnceOpened opened={globalRealtimeModal}>
        <GlobalRealtimeModal />
      </OnceOpened>
    </>
  )
}

/**
 * Passes on nothing but the open flag. The dialog has to find its own way to close, unlike the
 * dictation history below, which is handed one.
 */
function Dictation() {
  const opened = useWindowsStore((store) => store.dictationModal)
  return (
    <OnceOpened opened={opened}>
      <DictationModal />
    </OnceOpened>
  )
}

function Benchmark() {
  const opened = useWindowsStore((store) => store.performanceBenchmarkModal)
  return (
    <OnceOpened opened={opened}>
      <PerformanceBenchmark />
    </OnceOpened>
  )
}

function DictationHistory() {
  const opened = useWindowsStore((store) => store.dictationHistoryModal)
  // The history dialog is controlled from here: the flag goes in as isOpen, and onClose writes
  // false back to the store.
  const { setDictationHistoryModal } = useWindowActionsSelector()
  return (
    <OnceOpened opened={opened}>
      <DictationHistoryModal isOpen={opened} onClose={() => setDictationHistoryModal(false)} />
    </OnceOpened>
  )
}

/** The last of the dialogs that greet the user at the start: it waits until the others are closed. */
function NewFilesInWatchedFolders() {
  const isRecovering = useRecordingRecoveryStore((store) => store.isDialogOpen)
  const isGuiding = useHomePermissionGuideStore((store) => store.opened)
  const isTellingNews = useWindowsStore((store) => store.whatsNewModal)
  const isWanted = useWatchStore((store) => store.isStartupDialogOpen)
  // Waiting does not drop the request. With isWanted true and the news open the result is false,
  // and once the news is closed it becomes true without a new request. It also turns false again
  // if one of the three opens later.
  const opened = isWanted && !isRecovering && !isGuiding && !isTellingNews
  return (
    <OnceOpened opened={opened}>
      <StartupNewFilesDialog />
    </OnceOpened>
  )
}

function Account() {
  // The centre and the compose view share one dialog, so either flag is enough. Going from one to
  // the other in a single store update keeps the value true throughout.
  const isFeedbackOpen = useFeedbackStore((store) => store.isCenterOpen || store.isComposeOpen)
  return (
    <>
      <UserInfoModal />
      <OnceOpened opened={isFeedbackOpen}>
        <FeedbackCenterModal />
      </OnceOpened>
    </>
  )
}

/** The dialogs that any page, menu or event can open. */
export function GlobalDialogs() {
  // The dialogs without a wrapper here are imported with the main code and mounted from the start.
  // The account part is left out as a whole in a build without an account, so its user and
  // feedback dialogs are never mounted there.
  return (
    <>
      <TranscribeParamsModal />
      <BatchDialog />
      <Settings />
      <AppUpdater />
      <DownloaderDialog />
      <PermissionGuide />
      <LegacyModelCheck />
      <TaskCenter />
      <WhatsNew />
      {CONFIG.hasAccount && <Account />}
      <Recordings />
      <LiveTranscription />
      <Dictation />
      <Benchmark />
      <DictationHistory />
      <NewFilesInWatchedFolders />
    </>
  )
}
