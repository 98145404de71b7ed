/*
 * Draws the page buttons of a list, with one step back and one forward at the ends. `listPages`
 * works out which numbers and gaps to show, and the component turns them into buttons. It does not
 * remember the page: a press only calls `onChange`, and the caller has to pass the new `value`.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { useI18n } from '@renderer/components/text/use-i18n'
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import { ChevronLeft, ChevronRight } from 'lucide-react'

/**
 * The 2 in `listPages` is half of this window, rounded down; change both together, or the current
 * page leaves the middle.
 */
const AT_ONCE = 5

/** The pages to offer: at most five around the current one, the first and the last. A gap stands for those left out. */
export function listPages(total: number, current: number): (number | 'gap')[] {
  // Page 5 of 10 gives 3 + 5 - 1 = 7. Page 9 would give 11 and is held at 10.
  const end = Math.min(total, Math.max(1, current - 2) + AT_ONCE - 1)
  // Counted back from the end, so the window stays five wide at the right edge: an end of 10
  // starts it at 6. With three pages the result of -1 is raised to 1.
  const start = Math.max(1, end - AT_ONCE + 1)
  const near = Array.from({ length: end - start + 1 }, (_, index) => start + index)
  // A start of 3 leaves out page 2 and needs a gap; a start of 2 follows page 1 directly. The line
  // below mirrors this at the end.
  const before = start > 2 ? [1, 'gap' as const] : start === 2 ? [1] : []
  const after = end < total - 1 ? ['gap' as const, total] : end === total - 1 ? [total] : []
  return [...before, ...near, ...after]
}

interface PaginationProps {
  /** The number of pages. */
  total: number
  /** From 1. */
  value: number
  onChange: (page: number) => void
  className?: string
}

export function Pagination({ total, value, onChange, className }: PaginationProps) {
  const t = useI18n()
  // Stands after the hook, which React needs to be called in every render.
  if (total <= 1) return null
  const { pages, previousPage, nextPage } = I18nKey.dictation.history
  // A step that would leave the range from 1 to `total` is shown but disabled, so the buttons do
  // not shift at either end.
  const step = (label: string, Icon: typeof ChevronLeft, page: number) => (
    <QmButton
      size="xs"
      variant="ghost"
      aria-label={t(label)}
      disabled={page < 1 || page > total}
      leftSection={<Icon size={14} />}
      onClick={() => onChange(page)}
    />
  )
  // The two gaps need different keys. The front one is always at index 1, and the rear one comes
  // after at least five pages, so index 3 divides them.
  return (
    <nav aria-label={t(pages)} className={cn('flex items-center justify-center gap-1 tabular-nums', className)}>
      {step(previousPage, ChevronLeft, value - 1)}
      {listPages(total, value).map((page, index) =>
        page === 'gap' ? (
          <span key={index < 3 ? 'before' : 'after'} className="px-1 text-muted-foreground text-xs">
            ...
          </span>
        ) : (
          <QmButton
            key={page}
            size="xs"
            variant={page === value ? 'default' : 'outline'}
            aria-current={page === value ? 'page' : undefined}
            className={cn('min-w-7', page === value && 'pointer-events-none')}
            onClick={() => onChange(page)}
          >
            {String(page)}
          </QmButton>
        ),
      )}
      {step(nextPage, ChevronRight, value + 1)}
    </nav>
  )
}
