/*
 * Shows the transcript as a list of rows whose text and translation can be edited in place. The
 * run, the search and the hover state are gathered here and handed to each row as plain props,
 * while typed words go the other way, through the `editing` handlers to the run editor. The list
 * asks for rows by index through one callback, so whatever a row depends on has to be among that
 * callback's dependencies.
 */
import { useI18n } from '@renderer/components/text/use-i18n'
import { useSearchSegmentSelector } from '@renderer/store/media.store'
import { memo, useCallback } from 'react'
import { ListContainer } from '../list/list-container'
import type { FollowProps } from '../list/list-types'
import { useHoverState } from '../list/use-hover-state'
import { ListSkeleton, NoTranscript } from '../preview/loading-states'
import { type RowProps, SegmentItem } from '../rows/segment-item'
import { FloatActionMenu } from '../selection/float-action-menu'
import { useTranscriptionForEditing, useTranslationDisplay } from '../use-transcription'
import { EditableContent, QmHighlight, type SearchMarks } from './editable-field'
import { type EditingHandlers, useTranscriptionEditing } from './use-transcription-editing'

type EditingSegmentProps = RowProps & SearchMarks & { isLast: boolean; editing: EditingHandlers }

/**
 * When the highlight moves from row 4 to row 5, only the props of these two change, and the memo
 * skips the others. That holds as long as segments, handlers and `t` keep their identity between
 * renders.
 */
const EditingSegment = memo(function EditingSegment(props: EditingSegmentProps) {
  // The search props are taken out here because they belong to the text field; `SegmentItem` gets
  // the rest.
  const { editing, mark, caseSensitive, wordInHighlight, ...row } = props
  const field = { index: row.index, editing }
  return (
    <SegmentItem
      {...row}
      mode="editing"
      content={<QmHighlight {...field} {...{ mark, caseSensitive, wordInHighlight }} text={row.segment.text} />}
      // One that was emptied can be written anew.
      translationContent={typeof row.translation === 'string' && <EditableContent {...field} text={row.translation} />}
    />
  )
})

export function TranscriptionEditing(follow: FollowProps) {
  const { currentRunHistory, ...view } = useTranscriptionForEditing()
  const { segments, highlightIndex, translateSegments } = view
  const translationDisplay = useTranslationDisplay()
  // The handlers are renewed only when the run object changes. Leaving this component also flushes
  // what was typed.
  const editing = useTranscriptionEditing(currentRunHistory)
  const { searchKeyword, caseSensitive, searchHighlightRow } = useSearchSegmentSelector()
  const t = useI18n()
  const { hoveredRowIndex, handleMouseEnter, handleMouseLeave } = useHoverState()

  // An index outside the segments renders nothing: with three rows, index 3 gives undefined.
  const renderSegmentItem = useCallback(
    (index: number) =>
      segments[index] && (
        <EditingSegment
          segment={segments[index]}
          index={index}
          isLast={index === segments.length - 1}
          isCurrent={index === highlightIndex}
          isHovered={index === hoveredRowIndex}
          translation={translationDisplay ? translateSegments[index] : undefined}
          mark={searchKeyword}
          caseSensitive={caseSensitive}
          wordInHighlight={index === searchHighlightRow}
          editing={editing}
          t={t}
          onMouseEnter={handleMouseEnter}
          onMouseLeave={handleMouseLeave}
        />
      ),
    [
      segments,
      highlightIndex,
      hoveredRowIndex,
      translationDisplay,
      translateSegments,
      searchKeyword,
      caseSensitive,
      searchHighlightRow,
      editing,
      t,
      handleMouseEnter,
      handleMouseLeave,
    ],
  )

  // Stays below the hooks, which React needs in the same order at every render.
  if (view.isInProgress) return null
  return (
    <FloatActionMenu>
      {segments.length === 0 ? (
        <NoTranscript />
      ) : (
        <ListContainer
          {...view}
          {...follow}
          mode="editing"
          translationDisplay={translationDisplay}
          renderSegmentItem={renderSegmentItem}
          skeletonComponent={ListSkeleton}
        />
      )}
    </FloatActionMenu>
  )
}
