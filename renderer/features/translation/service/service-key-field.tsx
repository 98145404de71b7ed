/*
 * Draws the key field with its buttons and keeps no state of its own: the text, its visibility and
 * whether a key is stored come from the serviceKey object that the parent hands in. Typing and
 * leaving the field go straight to that object, while the copy and test buttons wait for it and
 * return a StatusResult.
 */
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { StatusButton, type StatusResult } from '@renderer/components/button/status-button'
import { QmInput } from '@renderer/components/input/qm-input'
import { ipcAction } from '@renderer/ipc/action'
import { I18nKey } from '@shared/i18n/keys'
import { Copy, Eye, EyeOff, FlaskConical } from 'lucide-react'
import { FieldHint } from './field-hint'
import { testServiceKey } from './test-service-key'
import type { ServiceKey } from './use-service-key'

const { settings, messages } = I18nKey.translation

interface ServiceKeyFieldProps {
  serviceKey: ServiceKey
  isMultiline?: boolean
  disabled?: boolean
  /** What a test translates. */
  sample: string
}

export function ServiceKeyField({ serviceKey, isMultiline, disabled, sample }: ServiceKeyFieldProps) {
  const { text, isShown, isStored, isUsable, toggleShown, type, commit, read } = serviceKey
  const buttons = { size: 'mini-icon', variant: 'ghost', disabled } as const

  async function copy(): Promise<StatusResult> {
    // A stored key that was not shown leaves the text empty, so the key is asked of read, which
    // fetches it when the field holds nothing. An empty result becomes an error and the clipboard
    // is left alone.
    const key = await read()
    return key ? ipcAction.utils.clipboard(key) : { type: 'error', message: messages.enterApiKey }
  }

  async function test(): Promise<StatusResult> {
    // testServiceKey is given no key and works with the stored one. Without this wait it could
    // judge the key that was there before the typing.
    await commit()
    return testServiceKey(sample)
  }

  const actions = (
    <span className="pointer-events-auto flex items-center">
      <QmTooltipButton
        {...buttons}
        tooltip={isShown ? settings.hideApiKey : settings.showApiKey}
        leftSection={isShown ? <EyeOff size={14} /> : <Eye size={14} />}
        onClick={toggleShown}
      />
      <StatusButton {...buttons} tooltip={I18nKey.common.copy} leftSection={<Copy size={14} />} onClick={copy} />
      <StatusButton
        {...buttons}
        tooltip={I18nKey.common.test}
        leftSection={<FlaskConical size={14} />}
        onClick={test}
      />
    </span>
  )
  return (
    <div>
      <QmInput
        {...{ disabled, isMultiline }}
        label={settings.apiKey}
        placeholder={isStored ? messages.apiKeySaved : messages.enterApiKey}
        value={text}
        onChange={type}
        onBlur={commit}
        endIcon={actions}
        inputProps={{
          type: isShown ? 'text' : 'password',
          autoComplete: 'new-password',
          autoCorrect: 'off',
          autoCapitalize: 'off',
          className: 'pr-22',
        }}
      />
      {!isUsable && <FieldHint text={messages.apiKeyRequiredHint} isMultiline={isMultiline} />}
    </div>
  )
}
