/*
 * Shows the state of the local translation model: an icon, the model's name, a line of explanation
 * and a badge. The state comes from useLocalModelState, which fetches it once and then follows
 * events from the main process. The status selects the look and most of the text, and in the error
 * state a button asks the main process to try again.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { Badge, type BadgeProps } from '@renderer/components/display/badge'
import { useI18n } from '@renderer/components/text/use-i18n'
import { ipcAction } from '@renderer/ipc/action'
import { useTranslationStore } from '@renderer/store/translation.store'
import { cn } from '@renderer/utils/cn'
import { showFailure } from '@renderer/utils/show-failure'
import { I18nKey } from '@shared/i18n/keys'
import type { OpusMtRuntimeState } from '@shared/translation/runtime-state'
import { CircleAlert, Clock, Languages, LoaderCircle, type LucideIcon, Zap } from 'lucide-react'
import { opusMtTitle } from '../service/model-title'
import { useLocalModelState } from './follow-local-model'

const { workerStatus, workerDescription } = I18nKey.translation.opusMT

/**
 * The Record type demands an entry for every status, so a new one does not compile until it has a
 * look here.
 */
const LOOKS: Record<OpusMtRuntimeState['status'], { icon: LucideIcon; accent: string; badge: BadgeProps['variant'] }> =
  {
    idle: { icon: Clock, accent: 'text-muted-foreground', badge: 'secondary' },
    warming: { icon: LoaderCircle, accent: 'animate-spin text-warning', badge: 'warning' },
    active: { icon: Zap, accent: 'text-success', badge: 'secondary' },
    translating: { icon: Languages, accent: 'animate-pulse text-primary', badge: 'default' },
    error: { icon: CircleAlert, accent: 'text-destructive', badge: 'destructive' },
  }

function formatCountdown(seconds: number): string {
  // Fractions are dropped and negative values become 0. 125.7 seconds give 125, then 2 minutes and
  // 5 seconds, shown as 02:05. There is no hour part, so 3600 reads 60:00.
  const whole = Math.max(0, Math.floor(seconds))
  return [Math.floor(whole / 60), whole % 60].map((part) => String(part).padStart(2, '0')).join(':')
}

/** What the chosen local model is doing, with a new try after a failure. */
export function TranslationModelStatusIndicator() {
  const t = useI18n()
  const { status, modelName, progress, idleReleaseSec, errorMessage } = useLocalModelState()
  // This is the chosen model, which the retry needs in full. The title above the description uses
  // the name from the runtime state instead, and the two can differ for a moment after a new
  // choice.
  const model = useTranslationStore((store) => store.opusMTModel)
  const { icon: Icon, accent, badge } = LOOKS[status]
  // An active model shows the time left until it is released from memory. In the other states an
  // error message comes before the standard description, and t takes either.
  const description =
    status === 'active'
      ? t(workerDescription.idleRelease, { time: formatCountdown(idleReleaseSec) })
      : t(errorMessage || workerDescription[status])
  // Without a chosen model the click does nothing. The new state is not set here but arrives
  // through the runtime events.
  const retry = () => model && ipcAction.translation.retryOpusMtWorker(model).catch(showFailure)
  return (
    <div
      className="flex items-center gap-3 rounded-lg border bg-card px-3 py-2.5"
      data-testid="translation-model-status"
    >
      <Icon size={24} className={cn('shrink-0', accent)} />
      <div className="min-w-0 flex-1">
        <p className="truncate font-medium text-sm">{opusMtTitle(modelName)}</p>
        <p className="text-muted-foreground text-xs">{description}</p>
      </div>
      {status === 'error' && <QmButton size="sm" variant="outline" label={I18nKey.common.retry} onClick={retry} />}
      <Badge variant={badge} className="tabular-nums">
        {status === 'warming' ? `${progress}%` : t(workerStatus[status])}
      </Badge>
    </div>
  )
}
