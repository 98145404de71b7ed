/*
 * Edits the details of a proxy and tests the connection. The values belong to the parent: each
 * change goes up as a partial draft, and leaving a field commits it. The test commits first and
 * then asks the store to try the connection. One status line shows the last result or, if there is
 * none, a hint that the details are incomplete.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { QmNumberInput } from '@renderer/components/input/number-input'
import { QmInput } from '@renderer/components/input/qm-input'
import { QmSelect } from '@renderer/components/picker/qm-select'
import { useI18n } from '@renderer/components/text/use-i18n'
import { useDownloadConfigActionsSelector } from '@renderer/store/download-settings.store'
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import { PROXY_PROTOCOLS, type ProxyConfig, validateProxyConfig } from '@shared/types/download-config'
import { useState } from 'react'
import { ProxyPasswordField } from './proxy-password-field'

const texts = I18nKey.linkTranscription.settings
/**
 * The values stay as the configuration knows them; only the labels are in capitals, so 'http'
 * would read HTTP.
 */
const proxyProtocolOptions = PROXY_PROTOCOLS.map((value) => ({ value, label: value.toUpperCase() }))
const NO_SUGGESTIONS = { autoComplete: 'off' }

interface ProxyConfigCardProps {
  config: ProxyConfig
  /**
   * Receives just the changed keys, for example { port: 3128 }, and the parent has to merge them
   * into the draft.
   */
  onDraftChange: (change: Partial<ProxyConfig>) => void
  /**
   * Called when a field loses focus and before a test, so typing alone changes no more than the
   * draft.
   */
  onCommit: () => Promise<void>
}

export function ProxyConfigCard({ config, onDraftChange, onCommit }: ProxyConfigCardProps) {
  const t = useI18n()
  const { testProxyConnection } = useDownloadConfigActionsSelector()
  const [isTesting, setIsTesting] = useState(false)
  // Undefined until something has been tried, and again after an edit. A password that could not
  // be revealed is also reported here, as a result without success.
  const [result, setResult] = useState<{ success: boolean; message: string }>()
  // Worked out from the draft on each render, so the test button is enabled or disabled as the
  // user types, before anything is committed.
  const isComplete = validateProxyConfig(config).valid

  // The fields change the draft through this function and not through onDraftChange directly, so
  // that no edit leaves an outdated result on show.
  function edit(change: Partial<ProxyConfig>) {
    // The last result was about other values.
    setResult(undefined)
    onDraftChange(change)
  }

  // The order matters: testProxyConnection takes no arguments, so the draft has to be committed,
  // and that commit awaited, before the test can be about the values on screen. Clearing the old
  // result first keeps it from standing beside the busy button.
  async function testConnection() {
    setIsTesting(true)
    setResult(undefined)
    // Neither step rejects: the store turns a failed request into a result.
    await onCommit()
    setResult(await testProxyConnection())
    setIsTesting(false)
  }

  return (
    <div className="flex flex-col gap-3 border-t pt-3">
      <QmSelect
        label={texts.proxyProtocol}
        data={proxyProtocolOptions}
        value={config.protocol}
        onChange={(protocol) => edit({ protocol: protocol as ProxyConfig['protocol'] })}
        onBlur={onCommit}
      />
      <QmInput
        label={texts.proxyHost}
        placeholder="127.0.0.1"
        inputProps={NO_SUGGESTIONS}
        value={config.host}
        onChange={(host) => edit({ host })}
        onBlur={onCommit}
      />
      <QmNumberInput
        label={texts.proxyPort}
        min={1}
        max={65535}
        decimalScale={0}
        value={config.port}
        onValueChange={(port) => edit({ port })}
        onBlur={onCommit}
      />
      <QmInput
        label={texts.proxyUsername}
        placeholder={texts.proxyUsernamePlaceholderOptional}
        inputProps={NO_SUGGESTIONS}
        value={config.username}
        onChange={(username) => edit({ username })}
        onBlur={onCommit}
      />
      <ProxyPasswordField
        value={config.password ?? ''}
        onChange={(password) => edit({ password })}
        onBlur={onCommit}
        onRevealFailure={(message) => setResult({ success: false, message })}
      />
      <div className="flex items-center justify-end gap-3">
        <p
          role="status"
          className={cn(
            'text-right text-muted-foreground text-xs',
            result && (result.success ? 'text-success' : 'text-destructive'),
          )}
        >
          {result && t(result.success ? texts.connectionSuccess : texts.connectionFailed, { error: t(result.message) })}
          {!result && !isComplete && t(texts.proxyIncomplete)}
        </p>
        <QmButton
          size="sm"
          variant="outline"
          className="shrink-0"
          label={isTesting ? texts.connectionTesting : texts.testConnection}
          loading={isTesting}
          disabled={!isComplete}
          onClick={testConnection}
        />
      </div>
    </div>
  )
}
