/*
 * Lets switches and radio groups change debug settings and shows what the setters report back. A
 * control goes through change, which awaits a call to ipcAction.devTools and stores the returned
 * RuntimeDebugState as a whole, so a new position comes from the answer and not from the click.
 * The name given to change is the one isLocked looks for in pending; the two have to match for a
 * control to lock during its own call.
 */
import { RadioGroup, RadioGroupItem } from '@renderer/components/choice/radio-group'
import { QmSwitch } from '@renderer/components/choice/switch'
import { Badge } from '@renderer/components/display/badge'
import { useI18n } from '@renderer/components/text/use-i18n'
import { CONFIG } from '@renderer/config/config'
import { ipcAction } from '@renderer/ipc/action'
import { cn } from '@renderer/utils/cn'
import type { CaptureEngineOverride, RuntimeDebugState } from '@shared/devtools/diagnostics'
import { I18nKey } from '@shared/i18n/keys'
import { useEffect, useId, useState } from 'react'
import { PanelHeader } from './panel-header'
import { useRequest } from './use-request'

const texts = I18nKey.devTools.runtime
const { options: asrModes } = texts.asrMode
const { options: capturePaths } = texts.capturePath

/**
 * value is both the key of a radio button and what onChoose receives, so it must be unique within
 * its group; label and description are text keys.
 */
interface Option<Value extends string> {
  value: Value
  label: string
  description: string
}

/** The empty one leaves sessions their own strategy. */
const ASR_MODE_OPTIONS: Option<string>[] = [
  { value: '', ...asrModes.standard },
  { value: 'offline.fixed-window.v1', ...asrModes.fixedWindow },
  { value: 'offline.energy-vad-two-line.v1', ...asrModes.energyVad },
  { value: 'offline.silero-vad-two-line.v1', ...asrModes.sileroVad },
]

/**
 * Offered where CONFIG.isWindows is false; auto is also the value shown until a state has arrived.
 */
const CAPTURE_ENGINE_OVERRIDE_OPTIONS: Option<CaptureEngineOverride>[] = [
  { value: 'auto', ...capturePaths.auto },
  { value: 'force-webview', ...capturePaths.webview },
  { value: 'force-capture-engine', ...capturePaths.captureEngine },
]

interface ChoiceProps<Value extends string> {
  title: string
  description: string
  options: Option<Value>[]
  value: Value
  disabled: boolean
  onChoose: (value: Value) => void
}

/**
 * A controlled group: a choice is reported through onChoose, and the selection moves once the
 * parent passes a new value. The cast to Value holds because the radio items are built from
 * options alone.
 */
function Choice<Value extends string>({ title, description, options, value, disabled, onChoose }: ChoiceProps<Value>) {
  const t = useI18n()
  // Ties the heading to the group as its accessible name, with an id that differs between the
  // Choice instances on the page.
  const id = useId()
  return (
    <section className="space-y-2.5 rounded-lg border px-3.5 py-3">
      <div>
        <h4 id={id} className="font-medium text-sm">
          {t(title)}
        </h4>
        <p className="text-muted-foreground text-xs">{t(description)}</p>
      </div>
      <RadioGroup
        aria-labelledby={id}
        value={value}
        disabled={disabled}
        className="space-y-1"
        onValueChange={(chosen) => onChoose(chosen as Value)}
      >
        {options.map((option) => (
          // biome-ignore lint/a11y/noLabelWithoutControl: the radio button inside is the control.
          <label
            key={option.value}
            className={cn(
              'qm-motion-highlight flex items-start gap-2.5 rounded-md px-2.5 py-1.5',
              option.value === value ? 'bg-primary/10' : 'hover:bg-accent',
            )}
          >
            <RadioGroupItem value={option.value} className="mt-0.5" />
            <span>
              <span className="block text-sm">{t(option.label)}</span>
              <span className="block text-muted-foreground text-xs">{t(option.description)}</span>
            </span>
          </label>
        ))}
      </RadioGroup>
    </section>
  )
}

/**
 * An absent ASR override is shown as the empty option, and choosing that option sends undefined:
 * undefined becomes '' on the way in, and '' becomes undefined on the way out.
 */
export function RuntimeDebugPanel() {
  const t = useI18n()
  const [state, setState] = useState<RuntimeDebugState>()
  const { pending, request } = useRequest<string>()
  const { devTools } = ipcAction
  // setState runs after the call has resolved, so a failed one leaves the former state and the
  // control keeps its old position.
  const change = (name: string, work: () => Promise<RuntimeDebugState>) =>
    void request(name, async () => setState(await work()))
  // Before the first state has come, everything is locked. After that a control locks for its own
  // call alone: with sql in pending, the sql switch is disabled while vad stays usable.
  const isLocked = (name: string) => !state || pending.includes(name)

  useEffect(() => change('load', () => devTools.getRuntimeDebugState()), [])

  const switches = [
    {
      name: 'sql',
      text: texts.sqlLogs,
      value: state?.sqlLogsEnabled,
      set: (isOn: boolean) => devTools.setSqlQueryLoggingEnabled(isOn),
    },
    {
      name: 'devtools',
      text: texts.mainWindowDevTools,
      value: state?.mainWindowDevToolsOpened,
      // Takes no wanted position, since the call toggles; the answer tells whether the tools are
      // open.
      set: () => devTools.toggleMainWindowDevTools(),
    },
    {
      name: 'vad',
      text: texts.vadPerSegment,
      value: state?.vadPerSegment,
      set: (isOn: boolean) => devTools.setVadPerSegment(isOn),
    },
  ]

  return (
    <div className="space-y-3">
      <PanelHeader title={texts.title} description={texts.description}>
        <Badge variant="secondary">{t(texts.sessionOnly)}</Badge>
      </PanelHeader>
      {switches.map(({ name, text, value, set }) => (
        <div key={name} className="rounded-lg border px-3.5 py-2.5">
          <QmSwitch
            label={text.title}
            desc={text.description}
            value={value}
            disabled={isLocked(name)}
            onChange={(isOn) => change(name, () => set(isOn))}
          />
        </div>
      ))}
      <Choice
        {...texts.asrMode}
        options={ASR_MODE_OPTIONS}
        value={state?.asrModeOverride ?? ''}
        disabled={isLocked('asr')}
        onChoose={(mode) => change('asr', () => devTools.setAsrModeOverride(mode || undefined))}
      />
      {!CONFIG.isWindows && (
        <Choice
          {...texts.capturePath}
          options={CAPTURE_ENGINE_OVERRIDE_OPTIONS}
          value={state?.captureEngineOverride ?? 'auto'}
          disabled={isLocked('capture-engine')}
          onChoose={(override) => change('capture-engine', () => devTools.setCaptureEngineOverride(override))}
        />
      )}
    </div>
  )
}
