import { SettingSection } from '@renderer/components/layout/setting-section'
import { QmSelect } from '@renderer/components/picker/qm-select'
import { useI18n } from '@renderer/components/text/use-i18n'
import { CONFIG } from '@renderer/config/config'
import { ipcAction } from '@renderer/ipc/action'
import { OBS_LOGGER } from '@renderer/services/log'
import {
  useDownloadConfigActionsSelector,
  useDownloadConfigDataSelector,
} from '@renderer/store/download-settings.store'
import { sendError, sendInfo } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { BrowserSessionPermissionProbeStatus as Probe } from '@shared/link/downloader'
import { tryGetErrorMessage } from '@shared/log/errors'
import { type LinkBrowserSession, SESSION_BROWSERS } from '@shared/types/download-config'
import { Ban, Compass, Globe, RefreshCw, Zap } from 'lucide-react'
import { useState } from 'react'
import { BrowserSessionGuide } from './browser-session-guide'

const { settings: TEXTS, permissionGuide, errorMessages } = I18nKey.linkTranscription
const modes = TEXTS.browserSessionModeOptions

const MODES = [
  { value: 'off', icon: Ban, label: modes.off, description: modes.offDescription },
  {
    value: 'retry-on-demand',
    icon: RefreshCw,
    label: modes.retryOnDemand,
    description: modes.retryOnDemandDescription,
  },
  { value: 'always', icon: Zap, label: modes.always, description: modes.alwaysDescription },
]

function tellFailure(event: string, message: string, error: unknown): void {
  const extra = { error: tryGetErrorMessage(error) }
  OBS_LOGGER.error({ event: `setting_link_transcription.${event}`, message, extra })
  sendError(errorMessages.unknown)
}

/** Undefined when nobody could be asked, which the user has then been told. */
async function probe(browser: string): Promise<Probe | undefined> {
  try {
    return (await ipcAction.linkTranscription.checkBrowserSessionPermission(browser)).status
  } catch (error) {
    tellFailure('browser_session_permission_check', 'Failed to check browser session permission', error)
    return undefined
  }
}

async function openSystemSettings(): Promise<void> {
  try {
    await ipcAction.linkTranscription.openBrowserSessionPermissionSettings()
  } catch (error) {
    tellFailure('browser_session_permission_settings', 'Failed to open browser session permission settings', error)
  }
}

/** Whose cookies the downloader may use, for sites that show their media only to members. */
export function BrowserSessionSection() {
  const t = useI18n()
  const { mode, browser } = useDownloadConfigDataSelector().browserSession
  const { setBrowserSessionMode, setBrowserSessionBrowser } = useDownloadConfigActionsSelector()
  const [guidedBrowser, setGuidedBrowser] = useState<string | null>(null)
  const browsers = SESSION_BROWSERS.filter((name) => name !== 'safari' || CONFIG.isMac || browser === 'safari')

  /** A mode is stored only once the browser may be read, or nobody can tell. */
  async function changeMode(chosen: LinkBrowserSession['mode']): Promise<void> {
    const status = chosen === 'off' ? Probe.Granted : await probe(browser)
    if (status === Probe.Unknown) sendInfo(permissionGuide.unknownStatus)
    if (status === Probe.Granted || status === Probe.Unknown) return setBrowserSessionMode(chosen)
    if (status === Probe.Denied) setGuidedBrowser(browser)
    if (mode !== 'off') await setBrowserSessionMode('off')
  }

  async function recheck(): Promise<void> {
    if (guidedBrowser && (await probe(guidedBrowser)) === Probe.Granted) setGuidedBrowser(null)
  }

  return (
    <SettingSection title={I18nKey.settings.advanced.title}>
      <QmSelect
        label={TEXTS.browserSessionMode}
        tooltip={TEXTS.browserSessionModeDescription}
        data={MODES.map((one) => ({ ...one, label: t(one.label), description: t(one.description) }))}
        value={mode}
        triggerTestId="settings-link-session-trigger"
        optionTestIdPrefix="settings-link-session-option"
        onChange={(value) => void (value && changeMode(value as LinkBrowserSession['mode']))}
      />
      <QmSelect
        label={TEXTS.browserSessionBrowser}
        tooltip={TEXTS.browserSessionBrowserDescription}
        data={browsers.map((value) => ({
          value,
          icon: value === 'safari' ? Compass : Globe,
          label: t(TEXTS.browserSessionBrowserOptions[value]),
        }))}
        value={browser}
        onChange={(value) => void (value && setBrowserSessionBrowser(value as LinkBrowserSession['browser']))}
      />
      <p className="text-muted-foreground text-xs">{t(TEXTS.browserSessionDescription)}</p>
      <BrowserSessionGuide
        opened={guidedBrowser !== null}
        onClose={() => setGuidedBrowser(null)}
        onOpenSettings={openSystemSettings}
        onRecheck={recheck}
      />
    </SettingSection>
  )
}
