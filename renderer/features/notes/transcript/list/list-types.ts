import type { TranslationLines } from '@shared/types/records'
import type { Segment } from '@shared/types/segment'
import type { ComponentType, ReactNode } from 'react'

export type ListMode = 'preview' | 'editing'

/** The two flags are never both set. */
export interface ScrollReport {
  scrollTop: number
  isAtBottom: boolean
  isProgrammatic?: boolean
  isUserInitiated?: boolean
}

/** The exchange between a list and the owner of the follow state. */
export interface FollowProps {
  autoFollowEnabled: boolean
  onScroll: (report: ScrollReport) => void
  onHighlightVisibilityChange?: (isVisible: boolean) => void
}

export interface ListProps extends FollowProps {
  segments: Segment[]
  /** Negative for none. */
  highlightIndex: number
  isInProgress: boolean
  translateSegments: TranslationLines
  translationDisplay: boolean
  mode: ListMode
  /** Answers nothing for an index outside the list. */
  renderSegmentItem: (index: number) => ReactNode
  skeletonComponent?: ComponentType<{ itemCount: number }>
  showSkeleton?: boolean
}
