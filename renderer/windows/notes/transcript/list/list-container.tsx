import { memo } from 'react'
import { useRenderMode } from './list-config'
import type { ListProps } from './list-types'
import { SimpleList } from './simple-list'
import { VirtualizedList } from './virtualized-list'

export const ListContainer = memo(function ListContainer(props: ListProps) {
  const { renderMode, config } = useRenderMode(props.segments.length, props.translationDisplay, props.mode)
  // Only the simple list can hold on to an end that keeps growing and changing.
  const isGrowing = props.mode === 'preview' && props.isInProgress
  return renderMode === 'simple' || isGrowing ? (
    <SimpleList {...props} />
  ) : (
    <VirtualizedList {...props} config={config} />
  )
})
