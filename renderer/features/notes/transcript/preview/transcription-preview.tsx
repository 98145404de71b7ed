import { useI18n } from '@renderer/components/text/use-i18n'
import { useConfigStore } from '@renderer/store/config.store'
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
import { buildTranscriptionWaitingCopy } from './run-status'
import { SegmentContextMenu } from './segment-context-menu'

const FADE_UP =
  'starting:translate-y-1.5 starting:opacity-0 transition-[opacity,translate] duration-200 ease-(--motion-easing-enter)'

const PreviewSegment = memo(function PreviewSegment({ fadesIn, ...row }: RowProps & { fadesIn: boolean }) {
  return <SegmentItem {...row} mode="preview" content={row.segment.text} className={fadesIn ? FADE_UP : undefined} />
})

function PreviewList(props: Omit<ListProps, 'mode' | 'renderSegmentItem'>) {
  const { segments, highlightIndex, isInProgress, translateSegments, translationDisplay } = props
  const t = useI18n()
  const { hoveredRowIndex, handleMouseEnter, handleMouseLeave } = useHoverState()
  // A virtualised list builds old rows anew whenever they are scrolled to.
  const fadesIn = isInProgress && segments.length <= MOST_GROWING_SIMPLE_ROWS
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

function Notice({ children }: { children: string }) {
  return (
    <p role="status" className="flex shrink-0 items-center gap-2 border-b px-4 py-2 text-muted-foreground text-xs">
      <span className="size-1.5 shrink-0 animate-pulse rounded-full bg-warning" />
      {children}
    </p>
  )
}

function PreviewBody(follow: FollowProps) {
  const t = useI18n()
  const view = useTranscriptionForPreview()
  const { segments, highlightIndex, isInProgress, isInWaiting, translateSegments, translationDisplay } = view
  const { currStageMessageKey: messageKey, currStageMessageParams: messageParams } = view
  const limit = useConfigStore((config) => config.defaultBatchConcurrentLimit)

  if (isInWaiting || (isInProgress && segments.length === 0)) {
    return (
      <TranscriptionLoadingIndicator
        isWaiting={isInWaiting}
        progress={view.currProgress}
        stage={view.currStage}
        messageKey={messageKey}
        messageParams={messageParams}
        waitingCopy={isInWaiting ? buildTranscriptionWaitingCopy(t, limit, view.waitingPosition) : undefined}
      />
    )
  }
  if (segments.length === 0) return <NoTranscript />
  return (
    <div className="flex size-full flex-col">
      {messageKey === I18nKey.transcription.progress.relaxedLanguageFallbackRetrying && (
        <Notice>{t(messageKey, messageParams)}</Notice>
      )}
      {view.isStreamingOrderUnstable && <Notice>{t(I18nKey.transcription.info.parallelDecodingNotice)}</Notice>}
      <SegmentContextMenu>
        <PreviewList
          {...follow}
          {...{ segments, highlightIndex, isInProgress, translateSegments, translationDisplay }}
        />
      </SegmentContextMenu>
    </div>
  )
}

export function TranscriptionPreview(follow: FollowProps) {
  return (
    <FloatActionMenu>
      <PreviewBody {...follow} />
    </FloatActionMenu>
  )
}
