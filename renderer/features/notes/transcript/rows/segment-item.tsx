import { openMenuByKey } from '@renderer/components/overlay/context-menu'
import type { Translate } from '@renderer/components/text/use-i18n'
import { formatSpeakerBadgeLabel } from '@renderer/store/media.store'
import { cn } from '@renderer/utils/cn'
import { formatSegmentSecond } from '@renderer/utils/date'
import { I18nKey } from '@shared/i18n/keys'
import type { Segment } from '@shared/types/segment'
import { AnimatePresence } from 'motion/react'
import { memo, type ReactNode, useState } from 'react'
import type { ListMode } from '../list/list-types'
import { InlineRowActions, type RowActionProps } from './inline-row-actions'
import { getSpeakerColor } from './speaker-color'

/** A row is told only about itself, so that a new current or hovered row redraws two rows and not all. */
export interface RowProps {
  segment: Segment
  index: number
  isCurrent: boolean
  isHovered: boolean
  /** Nothing while translations are not shown. */
  translation?: string | null
  /** From the list: a subscription to the language is dear to set up for every row that scrolls by. */
  t: Translate
  onMouseEnter: (index: number) => void
  onMouseLeave: () => void
}

interface SegmentItemProps extends RowProps {
  mode: ListMode
  isLast?: boolean
  content: ReactNode
  /** Takes the place of the plain translation line. */
  translationContent?: ReactNode
  className?: string
}

const SegmentTimeInfo = memo(function SegmentTimeInfo({ start, stop, speaker }: Omit<Segment, 'text'>) {
  return (
    <div className="flex min-w-20 shrink-0 select-none flex-col items-center justify-center">
      <span className="font-mono text-muted-foreground text-xs/4">{formatSegmentSecond(start)}</span>
      <span className="font-mono text-muted-foreground text-xs/4">{formatSegmentSecond(stop)}</span>
      {speaker != null && (
        <span className={cn('mt-1 rounded-sm px-1.5 font-medium text-[10px]/4 text-white', getSpeakerColor(speaker))}>
          {formatSpeakerBadgeLabel(speaker)}
        </span>
      )}
    </div>
  )
})

function SegmentContent({ index, isCurrent, content, translation, translationContent }: SegmentItemProps) {
  return (
    <div className="wrap-anywhere min-w-0 flex-1 select-text [word-break:normal] self-center text-sm/[21px] selection:bg-primary/20">
      <div
        dir="auto"
        data-float-menu-row={index}
        data-float-menu-type="transcription"
        className={isCurrent ? 'text-primary' : undefined}
      >
        {content}
      </div>
      {(translation || translationContent) && (
        <div
          dir="auto"
          data-float-menu-row={index}
          data-float-menu-type="translation"
          className="mt-2 border-border/50 border-t pt-2 text-muted-foreground italic"
        >
          {translationContent ?? translation}
        </div>
      )}
    </div>
  )
}

function SegmentActions({ isVisible, ...row }: RowActionProps & { isVisible: boolean }) {
  // Most rows are never pointed at, and need nothing that lets buttons slide out.
  const [wasVisible, setWasVisible] = useState(isVisible)
  if (isVisible && !wasVisible) setWasVisible(true)
  return (
    <div className="relative flex min-w-12 shrink-0 select-none items-center justify-center">
      <span
        className={`text-muted-foreground text-xs tabular-nums transition-opacity duration-200 ${isVisible ? 'opacity-0' : ''}`}
      >
        #{row.index + 1}
      </span>
      {wasVisible && (
        <AnimatePresence mode="wait">{isVisible && <InlineRowActions key="actions" {...row} />}</AnimatePresence>
      )}
    </div>
  )
}

export function SegmentItem(props: SegmentItemProps) {
  const { segment, translation, index, isCurrent, isHovered, mode, isLast, className, t } = props
  const { onMouseEnter, onMouseLeave } = props
  const [hasFocus, setHasFocus] = useState(false)
  return (
    // Padding, since the virtualised list cannot measure margins.
    <div className={cn('px-4 py-1', className)}>
      {/* biome-ignore lint/a11y/useSemanticElements: a row is no part of a form */}
      <div
        role="group"
        aria-label={t(I18nKey.transcription.list.row, { number: index + 1 })}
        // Who walks through the rows by key hears this, and not what a group contains.
        aria-description={mode === 'preview' ? [segment.text, translation].filter(Boolean).join(' ') : undefined}
        aria-current={isCurrent || undefined}
        tabIndex={isCurrent && mode === 'preview' ? 0 : -1}
        data-index={index}
        data-highlight-row={isCurrent}
        data-transcription-row
        className={cn(
          'qm-motion-highlight -outline-offset-2 flex scroll-my-2 gap-3 rounded-lg border-l-4 px-3 py-3.5 shadow-xs',
          isCurrent
            ? 'border-primary bg-primary/5'
            : 'border-transparent bg-secondary/50 hover:border-primary/30 hover:bg-secondary',
        )}
        onMouseEnter={() => onMouseEnter(index)}
        onMouseLeave={onMouseLeave}
        onKeyDown={mode === 'preview' ? openMenuByKey : undefined}
        onFocus={({ target }) => setHasFocus(target.matches(':focus-visible'))}
        onBlur={({ currentTarget, relatedTarget }) => currentTarget.contains(relatedTarget) || setHasFocus(false)}
      >
        <SegmentTimeInfo start={segment.start} stop={segment.stop} speaker={segment.speaker} />
        <SegmentContent {...props} />
        <SegmentActions segment={segment} index={index} mode={mode} isLast={isLast} isVisible={isHovered || hasFocus} />
      </div>
    </div>
  )
}
