/*
 * Draws the cards in a virtualized list, keyed by task id so that a row follows its task when the
 * order changes. Steady handlers stand between the panel and the cards, because `TaskCard`
 * compares handlers by identity and the panel passes new functions at each render.
 */
import { VirtualizedScrollArea } from '@renderer/components/scroll/virtualized-scroll-area'
import { useLayoutEffect, useRef, useState } from 'react'
import type { TaskCardHandlers } from './card-actions'
import type { TaskCardData } from './shown-tasks'
import { TaskCard } from './task-card'

/** The same functions for good, which call the latest ones: so a card is drawn again only when its own task changes. */
function useSteadyHandlers(handlers: TaskCardHandlers): TaskCardHandlers {
  const latest = useRef(handlers)
  // Without a dependency list this runs after each commit and before the browser paints, so a
  // click finds the latest handlers.
  useLayoutEffect(() => {
    latest.current = handlers
  })
  const [steady] = useState<TaskCardHandlers>(() => ({
    onOpen: (card) => latest.current.onOpen(card),
    onAnswer: (card) => latest.current.onAnswer(card),
    onRetry: (card) => latest.current.onRetry(card),
    onCancel: (card, type) => latest.current.onCancel(card, type),
    onDelete: (card) => latest.current.onDelete(card),
  }))
  return steady
}

export function TaskList({ cards, ...handlers }: TaskCardHandlers & { cards: TaskCardData[] }) {
  const steady = useSteadyHandlers(handlers)
  return (
    <VirtualizedScrollArea
      data={cards}
      computeItemKey={(_, { id }) => id}
      itemContent={(_, card) => (
        <div className="pr-3 pb-2">
          <TaskCard card={card} {...steady} />
        </div>
      )}
    />
  )
}
