/*
 * Draws the inside of the transcript dialog: the summary on top, then the segments, the fallback
 * text or an empty state. With segments, the summary is the header of a virtualized list and
 * scrolls away with the rows. Otherwise the same summary stands in an ordinary scroll area. The
 * props travel as the list's `context`, which is how the header and the rows reach them without
 * being created anew inside the component.
 */
import { DialogEmptyState } from '@renderer/components/display/dialog-empty-state'
import { TruncatedTooltipText } from '@renderer/components/display/truncated-tooltip-text'
import { ScrollArea } from '@renderer/components/scroll/scroll-area'
import { VirtualizedScrollArea } from '@renderer/components/scroll/virtualized-scroll-area'
import { useI18n } from '@renderer/components/text/use-i18n'
import { cn } from '@renderer/utils/cn'
import { formatSegmentSecond } from '@renderer/utils/date'
import type { TranslationLines } from '@shared/types/records'
import type { Segment } from '@shared/types/segment'
import { FileText } from 'lucide-react'
import type { ReactNode } from 'react'
import type { SummaryItem } from './summary-items'
import type { TranscriptContent } from './transcript-content'

export interface TranscriptBodyProps {
  content: TranscriptContent
  summaryItems?: SummaryItem[]
  /**
   * Extra blocks shown under the chips, in the order given. `key` must be unique among them, as
   * React tells them apart by it.
   */
  supplementarySections?: { key: string; title?: ReactNode; content: ReactNode }[]
  /** The translation, while it is switched on. */
  shownLines?: TranslationLines
}

/**
 * Takes the props wrapped in `context`, the shape in which the list hands them to its header; the
 * plain branch below wraps them the same way. The chip list is hidden when it has no items, so it
 * leaves no empty row.
 */
function Summary({ context: { summaryItems, supplementarySections } }: { context: TranscriptBodyProps }) {
  const t = useI18n()
  return (
    <div className="space-y-4 px-6 pb-3">
      <ul className="flex flex-wrap gap-2 empty:hidden">
        {summaryItems?.map(({ key, labelKey, value, icon: Icon, valueClassName }) => (
          <li key={key} className="flex max-w-72 items-center gap-1.5 rounded-md bg-muted px-2 py-1 text-xs">
            {Icon && <Icon size={14} className="shrink-0 text-muted-foreground" />}
            <span className="shrink-0 text-muted-foreground">{t(labelKey)}</span>
            <TruncatedTooltipText text={value} tooltip={value} className={cn('font-medium', valueClassName)} />
          </li>
        ))}
      </ul>
      {supplementarySections?.map(({ key, title, content }) => (
        <section key={key} className="space-y-1 text-sm">
          {title && <h3 className="font-medium">{title}</h3>}
          {content}
        </section>
      ))}
    </div>
  )
}

/**
 * Kept outside the component, so the list gets the same object on each render.
 */
const LIST_PARTS = { Header: Summary }

function renderSegment(index: number, { start, stop, text }: Segment, { shownLines }: TranscriptBodyProps) {
  // Lines belong to segments by position, so `shownLines` must keep a place for each untranslated
  // segment. A missing, null or blank line draws no second paragraph.
  const translated = shownLines?.[index]
  return (
    <div className="space-y-0.5 px-6 py-2 text-sm leading-relaxed wrap-anywhere">
      <p className="text-muted-foreground text-xs tabular-nums">
        {formatSegmentSecond(start)} - {formatSegmentSecond(stop)}
      </p>
      <p>{text}</p>
      {translated?.trim() && <p className="whitespace-pre-wrap text-muted-foreground">{translated}</p>}
    </div>
  )
}

/** Fills its parent. Only the rows in view are drawn, since a transcript may have tens of thousands. */
export function TranscriptBody(props: TranscriptBodyProps) {
  const t = useI18n()
  const { segments, fallbackText, emptyText } = props.content
  // Null, undefined and an empty array all go on to the fallback. Segments win even if a fallback
  // text is given.
  if (segments?.length) {
    return <VirtualizedScrollArea data={segments} context={props} components={LIST_PARTS} itemContent={renderSegment} />
  }
  return (
    <ScrollArea className="h-full">
      <Summary context={props} />
      {fallbackText?.trim() ? (
        <p className="whitespace-pre-wrap px-6 py-2 text-sm leading-relaxed">{fallbackText}</p>
      ) : (
        <DialogEmptyState icon={<FileText size={28} strokeWidth={1.5} />} title={t(emptyText)} />
      )}
    </ScrollArea>
  )
}
