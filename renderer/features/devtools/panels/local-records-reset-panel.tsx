/*
 * Offers buttons that erase locally kept records: the latest benchmark report, the welcome state
 * and the dismissal of the rules banner. A button hands its name to request along with the
 * matching entry of RESETS. While a request is pending all these buttons are disabled, so resets
 * do not overlap.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { useI18n } from '@renderer/components/text/use-i18n'
import { RULES_BANNER_DISMISSED_KEY } from '@renderer/features/watch/config/rules-banner'
import { ipcAction } from '@renderer/ipc/action'
import { usePerformanceStore } from '@renderer/store/benchmark.store'
import { I18nKey } from '@shared/i18n/keys'
import { useRequest } from './use-request'

const { common, devTools, watch, welcome } = I18nKey
const { banner } = welcome.onboarding

/**
 * The report goes first, because changing a persisted store writes its record again; clearing the
 * storage before that would leave a fresh record behind.
 */
function resetPerformance(): void {
  usePerformanceStore.getState().actions.clearLatestReport()
  usePerformanceStore.persist.clearStorage()
}

const RESETS = {
  performance: resetPerformance,
  welcome: () => ipcAction.devTools.resetWelcomeState(),
  watch: () => localStorage.removeItem(RULES_BANNER_DISMISSED_KEY),
  // Runs in sequence and stops at the first failure: if the welcome reset rejects, the performance
  // records are already gone and the banner key stays. A second run repeats the first steps and
  // goes on to the rest.
  async all() {
    resetPerformance()
    await RESETS.welcome()
    RESETS.watch()
  },
}

type ResetName = keyof typeof RESETS

/** Shows again what a new user sees. */
export function LocalRecordsResetPanel() {
  const t = useI18n()
  const { pending, request } = useRequest<ResetName>()

  // Without of, aria-label is undefined and the visible label names the button. The async wrapper
  // gives request a promise even where the reset is synchronous.
  const resetButton = (name: ResetName, of?: string) => (
    <QmButton
      size="sm"
      variant={name === 'all' ? 'default' : 'outline'}
      label={name === 'all' ? devTools.reset.all : common.reset}
      aria-label={of && `${t(common.reset)}: ${of}`}
      data-testid={`devtools-reset-${name}`}
      disabled={pending.length > 0}
      onClick={() => void request(name, async () => RESETS[name]())}
    />
  )

  const cards = [
    { name: 'performance', title: t(banner.benchmarkTitle), description: t(banner.benchmarkDescription) },
    {
      name: 'welcome',
      title: `${t(welcome.panel.welcome)} / ${t(welcome.panel.whatsNew)}`,
      description: t(devTools.reset.welcome),
    },
    { name: 'watch', title: t(watch.ruleSetupTitle), description: t(watch.ruleSetupDesc) },
  ] as const

  return (
    <div className="space-y-3">
      {cards.map(({ name, title, description }) => (
        <section key={name} className="flex items-center gap-4 rounded-lg border px-3.5 py-3">
          <div className="min-w-0 flex-1">
            <h3 className="font-medium text-sm">{title}</h3>
            <p className="text-muted-foreground text-xs">{description}</p>
          </div>
          {resetButton(name, title)}
        </section>
      ))}
      <div className="flex justify-end">{resetButton('all')}</div>
    </div>
  )
}
