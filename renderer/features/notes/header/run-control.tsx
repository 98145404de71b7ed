import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { usePageActiveEffect } from '@renderer/components/layout/page-activity'
import { useI18n } from '@renderer/components/text/use-i18n'
import { useRunScopedAnimatedProgress } from '@renderer/features/tasks/use-predictive-progress'
import { useMediaStore } from '@renderer/store/media.store'
import { I18nKey } from '@shared/i18n/keys'
import { RotateCw, Square } from 'lucide-react'
import { useState } from 'react'
import { useTranscriptionRunningStatus } from '../transcript/use-transcription'
import { useTranscriptionHeader } from './use-transcription-header'

const texts = I18nKey.transcription.header

function EndOfRun({ isFinished }: { isFinished: boolean }) {
  const t = useI18n()
  // A screen reader would also read out an old line that comes into view, with its note or its page.
  const [isNews, setIsNews] = useState(!isFinished)
  usePageActiveEffect(() => (isFinished ? () => setIsNews(false) : undefined), [isFinished])
  return (
    <p role="status" className="sr-only">
      {isFinished && isNews && t(I18nKey.transcription.status.completed)}
    </p>
  )
}

/** Tells a screen reader, once, that a run is complete. Of a stopped or failed one, a toast tells. */
export function RunEnd() {
  const run = useMediaStore(({ media }) => media?.currentRunHistory)
  return run && <EndOfRun key={run.id} isFinished={run.isFinished} />
}

/** One button for both jobs, so that it keeps the keyboard focus when a run starts or ends. */
export function RunControl() {
  const t = useI18n()
  const { runId, isRunning, onStop, onReRun } = useTranscriptionHeader()
  const { isInWaiting, currProgress = 0 } = useTranscriptionRunningStatus()
  const progress = Number.isFinite(currProgress) ? currProgress : 0
  const percent = useRunScopedAnimatedProgress(runId, progress)

  if (!isRunning && !isInWaiting) {
    return (
      <QmTooltipButton
        size="xs"
        variant="outline"
        className="@max-3xl:px-1.5"
        label={texts.reRunBtn}
        tooltip={texts.reRunTip}
        leftSection={<RotateCw size={14} />}
        onClick={onReRun}
      >
        {/* In a narrow header the note's name needs the room. */}
        <span className="@max-3xl:hidden">{t(texts.reRunBtn)}</span>
      </QmTooltipButton>
    )
  }
  return (
    <QmTooltipButton
      size="xs"
      variant="careful"
      className="tabular-nums"
      tooltip={texts.stopTip}
      leftSection={<Square size={10} className="mx-0.5 fill-current" />}
      onClick={onStop}
    >
      {progress > 0 ? `${t(texts.stopBtn)} ${percent}%` : t(texts.stopBtn)}
    </QmTooltipButton>
  )
}
