/*
 * Draws a navigation button with a count badge as long as the recovery store holds pending
 * recordings, and nothing otherwise. A click checks for them again and names all those known as
 * preferred.
 */
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { useI18n } from '@renderer/components/text/use-i18n'
import { useRecordingRecoveryActions, useRecordingRecoveryData } from '@renderer/store/recording/recovery.store'
import { I18nKey } from '@shared/i18n/keys'
import { ArchiveRestore } from 'lucide-react'

/**
 * Keeps the badge narrow: 99 is shown as it is, 100 as "99+".
 */
const MAX_BADGE_COUNT = 99

/** Leads back to interrupted recordings that the user has put off. */
export function RecordingRecoveryNavButton() {
  const t = useI18n()
  const { pendingSessions, loading, actionLoading } = useRecordingRecoveryData()
  const { checkPendingSessions } = useRecordingRecoveryActions()
  const count = pendingSessions.length
  // Has to stay below the hooks, which React needs in the same order at each render.
  if (count === 0) return null
  const preferredSessionIds = pendingSessions.map(({ sessionId }) => sessionId)
  // The badge is hidden from screen readers because the button's label already tells the exact
  // count. It also lets clicks through to the button beneath.
  return (
    <div className="relative">
      <QmTooltipButton
        size="icon"
        variant="ghost"
        side="right"
        tooltip={I18nKey.recording.recovery.navLabel}
        aria-label={t(I18nKey.recording.recovery.navSummary, { count })}
        className="size-10 rounded-lg text-warning"
        leftSection={<ArchiveRestore size={20} />}
        disabled={loading || actionLoading !== undefined}
        onClick={() => checkPendingSessions({ preferredSessionIds })}
      />
      <span
        aria-hidden
        className="pointer-events-none absolute top-0.5 right-0.5 grid h-4 min-w-4 place-items-center rounded-full bg-warning px-1 font-semibold text-[10px] text-warning-foreground tabular-nums"
      >
        {count > MAX_BADGE_COUNT ? `${MAX_BADGE_COUNT}+` : count}
      </span>
    </div>
  )
}
