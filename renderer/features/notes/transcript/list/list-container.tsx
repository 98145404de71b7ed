/*
 * Picks the list that draws a transcript, by its row count, mode and progress, and hands on the
 * props.
 */
import { memo } from 'react'
import { MOST_GROWING_SIMPLE_ROWS, useRenderMode } from './list-config'
import type { ListProps } from './list-types'
import { SimpleList } from './simple-list'
import { VirtualizedList } from './virtualized-list'

export const ListContainer = memo(function ListContainer(props: ListProps) {
  const { renderMode, config } = useRenderMode(props.segments.length, props.translationDisplay, props.mode)
  // A preview of 250 rows stays simple during a run and turns virtualised when it ends.
  const isGrowing = props.mode === 'preview' && props.isInProgress && props.segments.length <= MOST_GROWING_SIMPLE_ROWS
  return renderMode === 'simple' || isGrowing ? (
    <SimpleList {...props} />
  ) : (
    <VirtualizedList {...props} config={config} />
  )
})
