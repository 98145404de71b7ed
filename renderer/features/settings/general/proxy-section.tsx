/*
 * Switches the proxy on and off and shows its details while it is on. The draft hook holds the
 * values for the switch and the card alike, so both change and commit the same draft.
 */
import { QmSwitch } from '@renderer/components/choice/switch'
import { SettingSection } from '@renderer/components/layout/setting-section'
import { useDownloadConfigActionsSelector } from '@renderer/store/download-settings.store'
import { I18nKey } from '@shared/i18n/keys'
import { useEffect } from 'react'
import { ProxyConfigCard } from './proxy-config-card'
import { useProxyDraft } from './use-proxy-draft'

const USUAL_PROXY_PORT = 8080
const texts = I18nKey.linkTranscription.settings

export function ProxySection() {
  const { draft, onDraftChange, commitDraft } = useProxyDraft()
  const { refreshProxyCredentialState } = useDownloadConfigActionsSelector()

  useEffect(() => {
    // Runs on mount if the proxy is on, and again whenever it is switched on. A failure stays
    // silent here.
    if (draft.enabled) refreshProxyCredentialState().catch(() => {})
  }, [draft.enabled, refreshProxyCredentialState])

  function switchProxy(enabled: boolean) {
    // A port of 0 or none becomes 8080, while 3128 stays 3128.
    onDraftChange({ enabled, port: draft.port || USUAL_PROXY_PORT })
    // Committed at once, because the switch has no blur handler to do it later. The change has to
    // come first, as commitDraft is given no values.
    void commitDraft()
  }

  return (
    <SettingSection title={texts.proxySettings}>
      <QmSwitch
        label={texts.enableProxy}
        desc={texts.proxyCoverageHint}
        value={draft.enabled}
        dataTestId="settings-general-enable-proxy-switch"
        onChange={switchProxy}
      />
      {draft.enabled && <ProxyConfigCard config={draft} onDraftChange={onDraftChange} onCommit={commitDraft} />}
    </SettingSection>
  )
}
