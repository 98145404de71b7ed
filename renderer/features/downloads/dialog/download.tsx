/*
 * Shows the state of the model downloads in a header button and opens the dialog that lists them.
 * Both read the same store data: the button condenses it to an icon, a spinner or a ring with a
 * number. The dialog is loaded and mounted on the first click and stays mounted from then on.
 */
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { LoadingSpinner } from '@renderer/components/display/loading-spinner'
import { RingProgress } from '@renderer/components/display/ring-progress'
import { useI18n } from '@renderer/components/text/use-i18n'
import { type DownloadData, useDownloadDataSelector } from '@renderer/store/download.store'
import { I18nKey } from '@shared/i18n/keys'
import { SquareArrowDown } from 'lucide-react'
import { lazy, Suspense, useState } from 'react'

/**
 * React's lazy expects a module with a default export, so the named one is wrapped as such.
 */
const DownloadProgressModal = lazy(async () => ({
  default: (await import('./download-progress-modal')).DownloadProgressModal,
}))

/** The mean of the downloads that are under way: those that have not begun, or are through, would only distort it. */
function combinedProgress(progress: DownloadData['progress']): number {
  // For 0, 20, 50 and 100, only 20 and 50 remain, which gives 35.
  const values = Object.values(progress)
    .map((entry) => entry?.percentage ?? 0)
    .filter((value) => value > 0 && value !== 100)
  // The check for an empty list has to come first: reduce without a start value throws on one, and
  // the division would be by zero.
  return values.length === 0 ? 0 : Math.round(values.reduce((sum, value) => sum + value) / values.length)
}

function Summary({ running, progress, taskPhaseMap }: DownloadData) {
  if (running.length === 0) return <SquareArrowDown size={18} />
  // A single running task in one of these phases is enough for the spinner, even while others
  // still transfer, because its own percentage no longer tells how long it will take.
  if (running.some(({ tag }) => taskPhaseMap[tag] === 'postProcessing' || taskPhaseMap[tag] === 'warmingUp')) {
    return <LoadingSpinner size={18} />
  }
  const value = combinedProgress(progress)
  const label = <span className="text-[10px] text-info tabular-nums">{value}</span>
  return <RingProgress size={26} thickness={2} color="rgb(59, 130, 246)" value={value} label={label} />
}

/** The header's button for model downloads, with its dialog. */
export function Download() {
  const t = useI18n()
  const downloads = useDownloadDataSelector()
  // Undefined until the first click, so that the dialog's code is not loaded before.
  const [isOpen, setIsOpen] = useState<boolean>()
  // Closing sets false, not undefined, so the dialog is told to close instead of being removed at
  // once.
  return (
    <>
      <QmTooltipButton
        size="icon"
        variant="ghost"
        tooltip={downloads.running.length > 0 ? I18nKey.download.status.downloading : I18nKey.download.downloadStatus}
        aria-label={t(I18nKey.download.title)}
        aria-haspopup="dialog"
        aria-expanded={isOpen ?? false}
        leftSection={<Summary {...downloads} />}
        onClick={() => setIsOpen(true)}
      />
      {isOpen !== undefined && (
        <Suspense>
          <DownloadProgressModal opened={isOpen} onClose={() => setIsOpen(false)} />
        </Suspense>
      )}
    </>
  )
}
