/*
 * Shows the version, contact facts and update controls of the app. The update controls appear only
 * once the main process has confirmed that updates are enabled. Pressing the check button runs
 * checkForUpdate, which combines the answer of the call with events that arrive meanwhile and so
 * decides which toast to show, if any. While the updater store reports a running update, the same
 * button opens the updater's modal instead. Clicks on the version are counted to open the
 * developer tools.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { QmSwitch } from '@renderer/components/choice/switch'
import { Separator } from '@renderer/components/display/separator'
import { useI18n } from '@renderer/components/text/use-i18n'
import { CONFIG } from '@renderer/config/config'
import { CUSTOM_IMAGE_FILES } from '@renderer/config/resources'
import { ipcAction } from '@renderer/ipc/action'
import { listenManyIPC } from '@renderer/ipc/listen'
import { OBS_LOGGER } from '@renderer/services/log'
import { useUpdaterActionsSelector, useUpdaterDataSelector, useUpdaterStore } from '@renderer/store/updater.store'
import { useWindowActionsSelector } from '@renderer/store/windows.store'
import { sendError, sendSuccess } from '@renderer/utils/notification'
import { BUILD } from '@shared/build-settings'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { toPageAddress } from '@shared/page-address'
import { IpcMainSendType } from '@shared/types/ipc'
import { type ReactNode, useEffect, useRef, useState } from 'react'

const CLICKS_FOR_DEV_TOOLS = 6
const texts = I18nKey.settings.about

/**
 * The label is a translation key and gets its colon here; the children are shown as they are
 * given, so a caller translates them itself where needed.
 */
function Fact({ label, children }: { label: string; children: ReactNode }) {
  const t = useI18n()
  return (
    <div className="flex min-h-8 items-center justify-between gap-4">
      <dt className="shrink-0">{t(label)}:</dt>
      <dd className="wrap-anywhere min-w-0 select-text text-right text-muted-foreground">{children}</dd>
    </div>
  )
}

/** False in a build without a release feed, and until the main process has answered. */
function useHasUpdates(): boolean {
  // Starting with false keeps the update controls from flashing up in a build that has none. A
  // refused call leaves it false too.
  const [hasUpdates, setHasUpdates] = useState(false)
  useEffect(() => {
    ipcAction.updater.isEnabled().then(setHasUpdates, () => {})
  }, [])
  return hasUpdates
}

/** A newer version, and most failures, reach the user through the updater's own events. No answer stays silent. */
async function checkForUpdate(): Promise<void> {
  // Both flags are set by events and read after the call has settled. A false answer with
  // UpdaterNotAvailable gives the success toast, a refusal with UpdaterError is only logged, and a
  // refusal alone gives the error toast.
  let hasNothingNewer = false
  let isFailureShown = false
  // Listening must begin before the call, since an event may come before the answer and would
  // otherwise be missed.
  const stopListening = listenManyIPC({
    // Also sent when the feed is behind this version, or has no build for this machine.
    [IpcMainSendType.UpdaterNotAvailable]: () => {
      hasNothingNewer = true
    },
    [IpcMainSendType.UpdaterError]: () => {
      isFailureShown = true
    },
  })
  try {
    // A truthy answer is enough to say "up to date". A false one needs the event as well; without
    // it the function leaves without a toast, and the finally block still runs.
    if (!(await ipcAction.updater.checkUpdate()) && !hasNothingNewer) return
    // Hands the running version to the store first, so that the latest version on the screen
    // agrees with the toast.
    useUpdaterStore.getState().actions.init(CONFIG.version)
    sendSuccess(I18nKey.updater.messages.upToDate)
  } catch (error) {
    const extra = { error: tryGetErrorMessage(error) }
    // The failure is logged in either case; the flag decides only whether the user sees a second
    // message.
    OBS_LOGGER.error({ event: 'updater.check', message: 'Failed to check updates', extra })
    if (!isFailureShown) sendError(I18nKey.error.checkUpdateFailed)
  } finally {
    // Runs on the early return as well. Otherwise each press would leave another pair of listeners
    // behind.
    stopListening()
  }
}

export function SettingAbout() {
  const t = useI18n()
  const hasUpdates = useHasUpdates()
  const { latestVersion, autoUpdate, runtimePhase } = useUpdaterDataSelector()
  const { setAutoUpdate, openModal } = useUpdaterActionsSelector()
  const { setWhatsNewModal } = useWindowActionsSelector()
  // In these two phases the button must not start a new check, so both its label and its handler
  // depend on this flag.
  const isUpdaterBusy = runtimePhase === 'downloading' || runtimePhase === 'postProcessing'
  // A ref, because counting needs no new render. The count lasts until the screen is unmounted.
  const clicks = useRef(0)

  function countClick() {
    // The count is raised before it is compared, so the sixth click is the first to open the
    // tools, and later ones do so again. A refusal is swallowed.
    if (++clicks.current >= CLICKS_FOR_DEV_TOOLS) ipcAction.app.openDevTools().catch(() => {})
  }

  return (
    <div className="flex flex-col items-center gap-6 pt-6">
      <div className="flex flex-col items-center gap-3">
        <img src={toPageAddress(CUSTOM_IMAGE_FILES.logoSvg)} alt="" className="size-20" draggable={false} />
        <p className="font-semibold text-xl">{t(I18nKey.app.title)}</p>
      </div>
      <Separator />
      <div className="w-96 max-w-full">
        <dl>
          <Fact label={texts.version}>
            <button type="button" className="cursor-default rounded-sm tabular-nums" onClick={countClick}>
              {CONFIG.version}
            </button>
          </Fact>
          {BUILD.websiteUrl && (
            <Fact label={texts.website}>
              <button
                type="button"
                data-testid="settings-about-website-button"
                className="rounded-sm text-primary underline-offset-4 hover:underline"
                onClick={() => ipcAction.utils.openLink(BUILD.websiteUrl).catch(() => {})}
              >
                {BUILD.websiteUrl}
              </button>
            </Fact>
          )}
          {BUILD.supportEmail && <Fact label={texts.contactEmail}>{BUILD.supportEmail}</Fact>}
          {hasUpdates && <Fact label={texts.latestVersion}>{latestVersion || '-'}</Fact>}
        </dl>
        {hasUpdates && (
          <QmSwitch
            label={texts.autoUpdate}
            value={autoUpdate}
            dataTestId="settings-about-auto-update-switch"
            onChange={setAutoUpdate}
          />
        )}
      </div>
      <div className="flex flex-wrap justify-center gap-3">
        {hasUpdates && (
          <QmButton
            size="md"
            variant="outline"
            label={isUpdaterBusy ? I18nKey.download.downloadStatus : texts.checkUpdate}
            data-testid="settings-about-check-update-button"
            onClick={isUpdaterBusy ? openModal : checkForUpdate}
          />
        )}
        <QmButton size="md" label={I18nKey.welcome.panel.whatsNew} onClick={() => setWhatsNewModal(true)} />
      </div>
    </div>
  )
}
