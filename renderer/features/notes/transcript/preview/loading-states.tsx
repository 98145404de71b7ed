/*
 * Draws what stands in the transcript's place when there are no rows to show: an empty state,
 * skeleton rows, or a spinner with a label. The empty state reads the current run from the media
 * store itself, and its action switches to an earlier run if one has words. The spinner view keeps
 * no state: its caller passes stage, progress and waiting copy, and the wording falls back to the
 * label lookup in run-status. The skeleton for the preview list takes only a row count and finds
 * out for itself whether to leave room for translations.
 */
import { DialogEmptyState } from '@renderer/components/display/dialog-empty-state'
import { LoadingSpinner } from '@renderer/components/display/loading-spinner'
import { Skeleton } from '@renderer/components/display/skeleton'
import { type Placeholders, useI18n } from '@renderer/components/text/use-i18n'
import { useMediaStore, useTranslateSegmentsSelector } from '@renderer/store/media.store'
import { I18nKey } from '@shared/i18n/keys'
import { TranscriptionStage } from '@shared/types/enums'
import { CircleAlert, ScanText } from 'lucide-react'
import { selectRun } from '../../runs/use-run-history'
import { useTranslationDisplay } from '../use-transcription'
import { findEarlierTranscript, getStageLabelKey, type WaitingCopy } from './run-status'

/** A run that was stopped before its first word leaves the words of earlier ones behind it. */
export function NoTranscript() {
  const t = useI18n()
  const { noTranscriptionResult, runFailed, runFailedHint, earlierTranscript } = I18nKey.transcription.info
  // Undefined while no media or no run is selected. Both flags below are then falsy, so the plain
  // "no result" title is shown without a description.
  const run = useMediaStore(({ media }) => media?.currentRunHistory)
  const hasFailed = run?.isFailed
  // Only a finished run with no transcripts may claim that no speech was heard. A stopped run is
  // not finished and gets the title alone, and for a failed run the failure hint wins over this
  // text.
  const heardNobody = run?.isFinished && run.transcripts.length === 0
  const earlier = useMediaStore(({ media }) => findEarlierTranscript(media))
  return (
    <DialogEmptyState
      className="size-full"
      icon={
        hasFailed ? (
          <CircleAlert size={28} strokeWidth={1.5} className="text-destructive" />
        ) : (
          <ScanText size={28} strokeWidth={1.5} />
        )
      }
      title={t(hasFailed ? runFailed : noTranscriptionResult)}
      description={hasFailed ? t(runFailedHint) : heardNobody && t(I18nKey.watch.fsErrors.noSpeech)}
      actionLabel={earlier && t(earlierTranscript)}
      onAction={() => earlier && selectRun(earlier.mediaId, earlier.id)}
    />
  )
}

export function SkeletonItem({ showTranslation }: { showTranslation?: boolean }) {
  return (
    <div className="mx-6 my-1 flex gap-3 rounded-lg border-transparent border-l-4 bg-muted px-3 py-3.5">
      <div className="min-w-16 space-y-1">
        <Skeleton className="h-3 w-12" />
        <Skeleton className="h-3 w-12" />
      </div>
      <div className="flex-1 space-y-2">
        <Skeleton className="h-4" />
        <Skeleton className="h-4 w-4/5" />
        <Skeleton className="h-4 w-3/5" />
        {showTranslation && (
          <div className="space-y-2 border-t pt-2">
            <Skeleton className="h-3 w-4/5" />
            <Skeleton className="h-3 w-3/5" />
          </div>
        )}
      </div>
      <div className="min-w-12">
        <Skeleton className="h-4 w-6" />
      </div>
    </div>
  )
}

interface TranscriptionSkeletonProps {
  showTranslation?: boolean
  message?: string
  itemCount?: number
}

/**
 * The message is a translation key, not finished text, since it goes through t. Without one the
 * general "preparing" key is used, and eight rows are drawn unless the caller gives a count.
 */
export function TranscriptionSkeleton({ showTranslation, message, itemCount = 8 }: TranscriptionSkeletonProps) {
  const t = useI18n()
  return (
    <div className="relative size-full overflow-hidden">
      <p role="status" className="flex items-center justify-center gap-2 py-4 text-muted-foreground">
        <LoadingSpinner size={16} />
        {t(message ?? I18nKey.transcription.list.preparingView)}
      </p>
      <div className="space-y-3">
        {[...Array(itemCount).keys()].map((row) => (
          <SkeletonItem key={row} showTranslation={showTranslation} />
        ))}
      </div>
      <div className="pointer-events-none absolute inset-x-0 bottom-0 h-16 bg-linear-to-t from-background" />
    </div>
  )
}

/** Placeholders in the shape of the current run's rows. */
export function ListSkeleton({ itemCount }: { itemCount: number }) {
  const hasTranslation = useTranslateSegmentsSelector().length > 0
  // The order of the operands matters: useTranslationDisplay is a hook and must run on every
  // render. Behind hasTranslation it would be skipped whenever there are no translations, which
  // breaks the rule that hooks are called in the same order.
  return <TranscriptionSkeleton itemCount={itemCount} showTranslation={useTranslationDisplay() && hasTranslation} />
}

interface LoadingIndicatorProps {
  isWaiting: boolean
  progress?: number
  stage?: TranscriptionStage
  messageKey?: string
  messageParams?: Placeholders
  waitingCopy?: WaitingCopy
}

export function TranscriptionLoadingIndicator(props: LoadingIndicatorProps) {
  const { isWaiting, progress = 0, stage, messageKey, messageParams, waitingCopy } = props
  const t = useI18n()
  // The waiting title is already translated and is used as it stands. Otherwise a message key from
  // the run comes before the stage label, and because of || an empty key also falls back to the
  // stage.
  const label = waitingCopy?.title ?? t(messageKey || getStageLabelKey(stage, isWaiting), messageParams)
  // A percentage appears only during the transcribing stage and from above 0, so a run that has
  // just begun shows the label alone. The number is keyed by its value below, so going from 41 to
  // 42 mounts a new span and plays its fade again.
  const showsProgress = !isWaiting && stage === TranscriptionStage.Transcribing && progress > 0
  return (
    <div className="flex size-full items-center justify-center gap-3 p-4 text-muted-foreground">
      <LoadingSpinner />
      <div className="max-w-md space-y-1">
        <p>
          <span role="status">{label}</span>
          {showsProgress && (
            <span key={progress} className="ml-1 starting:opacity-50 tabular-nums transition-opacity duration-500">
              {progress}%
            </span>
          )}
        </p>
        {waitingCopy && <p className="text-xs">{waitingCopy.description}</p>}
        {waitingCopy?.settingHint && <p className="text-xs">{waitingCopy.settingHint}</p>}
      </div>
    </div>
  )
}
