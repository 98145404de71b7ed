/*
 * Decides what the transcript preview shows and draws the list when there are rows. One hook
 * supplies the view of the current run; from it the body picks the loading indicator, the empty
 * state, or the list with its notices above. The list hands a row renderer to the shared
 * container, which also receives the caller's follow props unchanged. Hover and highlight are held
 * above the rows, so each row learns about them only through its own flags.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { useI18n } from '@renderer/components/text/use-i18n'
import { selectRun } from '@renderer/features/notes/runs/use-run-history'
import { useConfigStore } from '@renderer/store/config.store'
import { useMediaStore } from '@renderer/store/media.store'
import { I18nKey } from '@shared/i18n/keys'
import { memo, useCallback } from 'react'
import { MOST_GROWING_SIMPLE_ROWS } from '../list/list-config'
import { ListContainer } from '../list/list-container'
import type { FollowProps, ListProps } from '../list/list-types'
import { useHoverState } from '../list/use-hover-state'
import { type RowProps, SegmentItem } from '../rows/segment-item'
import { FloatActionMenu } from '../selection/float-action-menu'
import { useTranscriptionForPreview } from '../use-transcription'
import { ListSkeleton, NoTranscript, TranscriptionLoadingIndicator } from './loading-states'
import { buildTranscriptionWaitingCopy, findEarlierTranscript } from './run-status'
import { SegmentContextMenu } from './segment-context-menu'

/**
 * The starting styles apply when an element is first rendered, so a row fades in as it mounts and
 * not when it is updated.
 */
const FADE_UP =
  'starting:translate-y-1.5 starting:opacity-0 transition-[opacity,translate] duration-200 ease-(--motion-easing-enter)'

/**
 * The memo pays off only while the props keep their identity. That is why the mouse handlers and t
 * are passed down as they are and not wrapped in new functions for each row.
 */
const PreviewSegment = memo(function PreviewSegment({ fadesIn, ...row }: RowProps & { fadesIn: boolean }) {
  return <SegmentItem {...row} mode="preview" content={row.segment.text} className={fadesIn ? FADE_UP : undefined} />
})

function PreviewList(props: Omit<ListProps, 'mode' | 'renderSegmentItem'>) {
  const { segments, highlightIndex, isInProgress, translateSegments, translationDisplay } = props
  const t = useI18n()
  const { hoveredRowIndex, handleMouseEnter, handleMouseLeave } = useHoverState()
  // A virtualised list builds old rows anew whenever they are scrolled to.
  const fadesIn = isInProgress && segments.length <= MOST_GROWING_SIMPLE_ROWS
  // The callback changes with every hover or highlight, which makes the container ask for its rows
  // again; the memoised row then stops those whose props are equal. When the hover moves from row
  // 3 to row 4, only these two get a different isHovered. An index past the end of segments yields
  // undefined and draws nothing.
  const renderSegmentItem = useCallback(
    (index: number) =>
      segments[index] && (
        <PreviewSegment
          segment={segments[index]}
          index={index}
          isCurrent={index === highlightIndex}
          isHovered={index === hoveredRowIndex}
          fadesIn={fadesIn}
          translation={translationDisplay ? translateSegments[index] : undefined}
          t={t}
          onMouseEnter={handleMouseEnter}
          onMouseLeave={handleMouseLeave}
        />
      ),
    [
      segments,
      highlightIndex,
      hoveredRowIndex,
      fadesIn,
      translationDisplay,
      translateSegments,
      t,
      handleMouseEnter,
      handleMouseLeave,
    ],
  )
  return (
    <ListContainer {...props} mode="preview" renderSegmentItem={renderSegmentItem} skeletonComponent={ListSkeleton} />
  )
}

/**
 * The status role lets screen readers announce the text when it appears, without moving the focus.
 */
function Notice({ children }: { children: string }) {
  return (
    <p role="status" className="flex shrink-0 items-center gap-2 border-b px-4 py-2 text-muted-foreground text-xs">
      <span className="size-1.5 shrink-0 animate-pulse rounded-full bg-warning" />
      {children}
    </p>
  )
}

/**
 * The words of a run that was stopped or failed look like a whole transcript, and take the place of one that may have
 * been corrected.
 */
function BrokenOff() {
  const t = useI18n()
  const { earlierTranscript, runFailed, runStopped } = I18nKey.transcription.info
  const broken = useMediaStore(({ media }) => {
    const run = media?.currentRunHistory
    // An end date without isFinished marks a run that ended early, by failure or by being stopped.
    // A run still in progress has to be without an end date, or the bar would show above its
    // growing list. The stored run itself is returned, so an unchanged store gives an equal
    // result.
    return run?.endDate && !run.isFinished ? run : undefined
  })
  const earlier = useMediaStore(({ media }) => findEarlierTranscript(media))
  // The early return has to stay below both store hooks, which must run on every render.
  if (!broken) return null
  return (
    <div className="flex shrink-0 items-center justify-between gap-3 border-b px-4 py-1.5 text-muted-foreground text-xs">
      {t(broken.isFailed ? runFailed : runStopped)}
      {earlier && (
        <QmButton
          size="sm"
          variant="outline"
          label={earlierTranscript}
          onClick={() => selectRun(earlier.mediaId, earlier.id)}
        />
      )}
    </div>
  )
}

function PreviewBody(follow: FollowProps) {
  const t = useI18n()
  const view = useTranscriptionForPreview()
  const { segments, highlightIndex, isInProgress, isInWaiting, translateSegments, translationDisplay } = view
  const { currStageMessageKey: messageKey, currStageMessageParams: messageParams } = view
  const limit = useConfigStore((config) => config.defaultBatchConcurrentLimit)

  // Waiting is tested first and hides rows even if some exist. A run in progress shows the
  // indicator only until its first segment arrives, and from then on the list.
  if (isInWaiting || (isInProgress && segments.length === 0)) {
    return (
      <TranscriptionLoadingIndicator
        isWaiting={isInWaiting}
        progress={view.currProgress}
        stage={view.currStage}
        messageKey={messageKey}
        messageParams={messageParams}
        waitingCopy={
          isInWaiting ? buildTranscriptionWaitingCopy(t, limit, view.waitingPosition, view.waitsFor) : undefined
        }
      />
    )
  }
  // Reached only when the run neither waits nor is in progress, so an empty list here means no
  // words are on their way.
  if (segments.length === 0) return <NoTranscript />
  return (
    <div className="flex size-full flex-col">
      {messageKey === I18nKey.transcription.progress.relaxedLanguageFallbackRetrying && (
        <Notice>{t(messageKey, messageParams)}</Notice>
      )}
      {view.isStreamingOrderUnstable && <Notice>{t(I18nKey.transcription.info.parallelDecodingNotice)}</Notice>}
      <BrokenOff />
      <SegmentContextMenu>
        <PreviewList
          {...follow}
          {...{ segments, highlightIndex, isInProgress, translateSegments, translationDisplay }}
        />
      </SegmentContextMenu>
    </div>
  )
}

/**
 * The floating menu surrounds every state of the body, so it stays mounted while the body changes
 * from indicator to list.
 */
export function TranscriptionPreview(follow: FollowProps) {
  return (
    <FloatActionMenu>
      <PreviewBody {...follow} />
    </FloatActionMenu>
  )
}
