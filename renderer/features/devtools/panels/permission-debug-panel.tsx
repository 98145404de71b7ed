/*
 * Shows a card for each permission in CARD_ORDER, with its status, a button to check again and one
 * to open its settings. An answer replaces the whole state, so checking from one card updates them
 * all. The chosen browser is sent with each load, also when another card asks for it. Opening the
 * settings reads nothing back, so a card keeps its status until the next load.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { Badge } from '@renderer/components/display/badge'
import { QmSelect } from '@renderer/components/picker/qm-select'
import { useI18n } from '@renderer/components/text/use-i18n'
import { ipcAction } from '@renderer/ipc/action'
import type { PermissionDebugItem, PermissionDebugState, PermissionTarget } from '@shared/devtools/diagnostics'
import { I18nKey } from '@shared/i18n/keys'
import { SESSION_BROWSERS } from '@shared/types/download-config'
import { RefreshCw, Settings2 } from 'lucide-react'
import { type ReactNode, useEffect, useRef, useState } from 'react'
import { PanelHeader } from './panel-header'
import { useRequest } from './use-request'

const texts = I18nKey.devTools.permissions
const { status: statusTexts } = texts

/**
 * PermissionCard looks a status up here without a fallback, so a new status needs an entry.
 */
const STATUS_META = {
  granted: { label: statusTexts.granted, variant: 'green' },
  denied: { label: statusTexts.denied, variant: 'destructive' },
  unknown: { label: statusTexts.unknown, variant: 'amber' },
  'not-applicable': { label: statusTexts.notApplicable, variant: 'secondary' },
} as const

/**
 * Decides both which cards are drawn and their order.
 */
const CARD_ORDER: readonly PermissionTarget[] = ['browserSession', 'microphone', 'screenRecording', 'accessibility']
/**
 * Used until the first answer has come. With supported true, it does not hold back the settings
 * button.
 */
const UNKNOWN: PermissionDebugItem = { status: 'unknown', supported: true }

interface CardProps {
  target: PermissionTarget
  item: PermissionDebugItem
  children?: ReactNode
}

function PermissionCard({ target, item, children }: CardProps) {
  const t = useI18n()
  const { label, variant } = STATUS_META[item.status]
  return (
    <section data-testid={`permission-card-${target}`} className="space-y-3 rounded-lg border px-3.5 py-3">
      <div className="flex items-start gap-4">
        <div className="min-w-0 flex-1">
          <h4 className="font-medium text-sm">{t(texts.cards[target].title)}</h4>
          <p className="text-muted-foreground text-xs">{t(texts.cards[target].description)}</p>
        </div>
        <Badge variant={variant}>{t(label)}</Badge>
      </div>
      {children}
    </section>
  )
}

export function PermissionDebugPanel() {
  const t = useI18n()
  const [state, setState] = useState<PermissionDebugState>()
  const [browser, setBrowser] = useState('chrome')
  const { pending, request } = useRequest<'load' | PermissionTarget>()
  // Numbers the loads. A ref changes at once and without a render, as the comparison after the
  // await needs.
  const lastLoad = useRef(0)

  // The browser select stays usable during a load, so loads can overlap and answers may arrive out
  // of order. If load 1 asks for chrome and load 2 for another browser, the ref is at 2, and the
  // answer to load 1 is dropped because 1 is not 2. name goes to request, while of is the browser
  // to look at.
  function load(name: 'load' | PermissionTarget, of: string): Promise<void> {
    lastLoad.current += 1
    const load = lastLoad.current
    return request(name, async () => {
      const answer = await ipcAction.devTools.getPermissionDebugState(of)
      if (load === lastLoad.current) setState(answer)
    })
  }

  // Runs once at mount. Later browser changes call load themselves, so browser as a dependency
  // would load twice.
  useEffect(() => void load('load', browser), [])

  return (
    <div data-testid="permission-debug-panel" className="space-y-3">
      <PanelHeader title={texts.title} description={texts.description} />
      {CARD_ORDER.map((target) => {
        const item = state?.[target] ?? UNKNOWN
        const isSession = target === 'browserSession'
        return (
          <PermissionCard key={target} target={target} item={item}>
            {isSession && (
              <QmSelect
                label={texts.browser}
                data={SESSION_BROWSERS.map((name) => ({ value: name, label: name }))}
                value={browser}
                onChange={(chosen) => {
                  // An empty choice is ignored, which keeps the current browser.
                  if (!chosen) return
                  setBrowser(chosen)
                  // Passes chosen itself, as browser still holds the old value in this render.
                  void load('browserSession', chosen)
                }}
              />
            )}
            {isSession && state?.browserSession.checkedPath && (
              <p className="wrap-anywhere select-text rounded-md bg-muted px-2.5 py-1.5 font-mono text-xs">
                {state.browserSession.checkedPath}
              </p>
            )}
            <div className="flex gap-2">
              <QmButton
                size="sm"
                variant="outline"
                label={texts.checkAgain}
                aria-label={`${t(texts.checkAgain)}: ${t(texts.cards[target].title)}`}
                leftSection={<RefreshCw size={14} />}
                disabled={pending.length > 0}
                onClick={() => void load(target, browser)}
              />
              <QmButton
                size="sm"
                variant="outline"
                label={texts.openSettings}
                aria-label={`${t(texts.openSettings)}: ${t(texts.cards[target].title)}`}
                leftSection={<Settings2 size={14} />}
                disabled={pending.length > 0 || !item.supported}
                onClick={() => void request(target, () => ipcAction.devTools.openPermissionSettings(target))}
              />
            </div>
          </PermissionCard>
        )
      })}
    </div>
  )
}
