import { SettingPageLoadingFallback } from '@renderer/router/loading-fallbacks'
import { useBatchTranscribeStore } from '@renderer/store/batch.store'
import { useHomePermissionGuideStore } from '@renderer/store/permission-guide.store'
import { useWindowActionsSelector, useWindowsStore } from '@renderer/store/windows.store'
import { GlobalEvent, TaskRunningAction } from '@renderer/utils/global-event'
import { useModelUpgradeCheck } from '@renderer/windows/downloads/upgrade/use-model-upgrade-check'
import { loadSettingPage } from '@renderer/windows/settings/load-setting-page'
import { TranscribeParamsModal } from '@renderer/windows/transcribe/dialog/transcribe-params-modal'
import { AppUpdater } from '@renderer/windows/updater/app-updater'
import { SettingTabType } from '@shared/types/enums'
import { lazy, type ReactNode, Suspense, startTransition, useEffect, useState } from 'react'

const LEGACY_MODEL_CHECK_DELAY_MS = 1000

const BatchTranscribeModal = lazy(async () => ({
  default: (await import('@renderer/windows/batch/batch-transcribe-modal')).BatchTranscribeModal,
}))
const TaskRunningModal = lazy(async () => ({
  default: (await import('@renderer/windows/tasks/task-running-modal')).TaskRunningModal,
}))
const ModelUpgradeModal = lazy(async () => ({
  default: (await import('@renderer/windows/downloads/upgrade/model-upgrade-modal')).ModelUpgradeModal,
}))
const HomePermissionGuideContainer = lazy(async () => ({
  default: (await import('@renderer/windows/home/readiness/permission-guide')).HomePermissionGuideContainer,
}))
const WhatsNewModal = lazy(async () => ({
  default: (await import('@renderer/windows/updater/whats-new-modal')).WhatsNewModal,
}))
const SettingPage = lazy(loadSettingPage)

/** Fetches a dialog's code at its first opening. From then on it stays mounted, so that it can fade out. */
function OnceOpened({ opened, children }: { opened: boolean; children: ReactNode }) {
  const [wasOpened, setWasOpened] = useState(opened)
  if (opened && !wasOpened) setWasOpened(true)
  return wasOpened && <Suspense>{children}</Suspense>
}

function PermissionGuide() {
  const opened = useHomePermissionGuideStore((store) => store.opened)
  return (
    <OnceOpened opened={opened}>
      <HomePermissionGuideContainer />
    </OnceOpened>
  )
}

function LegacyModelCheck() {
  const { showUpgradeModal, checkForUpgrade, handleUpgradeConfirm } = useModelUpgradeCheck()
  const { openSettingModal } = useWindowActionsSelector()
  useEffect(() => {
    const timer = setTimeout(checkForUpgrade, LEGACY_MODEL_CHECK_DELAY_MS)
    return () => clearTimeout(timer)
  }, [checkForUpgrade])

  function confirm() {
    openSettingModal(SettingTabType.Transcription)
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
  return (
    <OnceOpened opened={isWanted}>
      <BatchTranscribeModal />
    </OnceOpened>
  )
}

function TaskCenter() {
  const [opened, setOpened] = useState(false)
  useEffect(() => {
    // It often takes the batch dialog's place. Drawing both changes in one turn would hold the window up.
    const open = () => startTransition(() => setOpened(true))
    return GlobalEvent.instance.addListener(TaskRunningAction.SHOW_TASK_MODAL, open)
  }, [])
  return (
    <OnceOpened opened={opened}>
      <TaskRunningModal opened={opened} onClose={() => setOpened(false)} />
    </OnceOpened>
  )
}

/** Once preloaded, it opens without a loading step. The choice holds for good, or the dialog would be made anew. */
function SettingsDialog() {
  const [Page] = useState(() => loadSettingPage.getCached()?.default ?? SettingPage)
  return (
    <Suspense fallback={<SettingPageLoadingFallback />}>
      <Page />
    </Suspense>
  )
}

function Settings() {
  const opened = useWindowsStore((store) => store.settingModal)
  return (
    <OnceOpened opened={opened}>
      <SettingsDialog />
    </OnceOpened>
  )
}

function WhatsNew() {
  const opened = useWindowsStore((store) => store.whatsNewModal)
  const { setWhatsNewModal } = useWindowActionsSelector()
  return (
    <OnceOpened opened={opened}>
      <WhatsNewModal open={opened} onClose={() => setWhatsNewModal(false)} />
    </OnceOpened>
  )
}

/** The dialogs that any page, menu or event can open. */
export function GlobalDialogs() {
  return (
    <>
      <TranscribeParamsModal />
      <BatchDialog />
      <Settings />
      <AppUpdater />
      <PermissionGuide />
      <LegacyModelCheck />
      <TaskCenter />
      <WhatsNew />
    </>
  )
}
