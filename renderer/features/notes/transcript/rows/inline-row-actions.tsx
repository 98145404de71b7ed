/*
 * Shows the small buttons that slide in at the end of a row: copy and locate in the preview, merge
 * up and merge down while editing. The work itself is done by the row commands; this code adds the
 * motion and, after a merge, the care for keyboard focus. The exit motion needs an AnimatePresence
 * around the component, as without one it would vanish at once.
 */
import { ButtonGroup } from '@renderer/components/button/button-group'
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { copyText } from '@renderer/features/notes/clipboard'
import { usePlayStore } from '@renderer/store/play.store'
import { I18nKey } from '@shared/i18n/keys'
import type { Segment } from '@shared/types/segment'
import { ArrowDownToLine, ArrowUpToLine, Copy, MapPin } from 'lucide-react'
import { m } from 'motion/react'
import type { MouseEvent } from 'react'
import type { ListMode } from '../list/list-types'
import { findRow, indexOfRow, ROW_SELECTOR } from '../list/row-elements'
import { locateRow, mergeWithNextRow } from './row-commands'

export interface RowActionProps {
  segment: Segment
  index: number
  mode: ListMode
  isLast?: boolean
}

/**
 * Serves as both start and end of the motion, so the buttons come in from 20 pixels to the right
 * and leave the same way.
 */
const AWAY = { opacity: 0, x: 20 }
const SPRING = { type: 'spring', stiffness: 400, damping: 25, opacity: { duration: 0.2 } } as const
const SMALL = { size: 'mini-icon', variant: 'outline' } as const

function PreviewButtons({ segment, index }: RowActionProps) {
  // Only the tooltip depends on this; the click calls the same command whether or not playback
  // runs.
  const isPlaying = usePlayStore((store) => store.isPlaying)
  return (
    <ButtonGroup>
      <QmTooltipButton
        {...SMALL}
        tooltip={I18nKey.transcription.actions.copyThisRow}
        leftSection={<Copy size={14} />}
        onClick={() => copyText(segment.text, { withCloseButton: false })}
      />
      <QmTooltipButton
        {...SMALL}
        tooltip={isPlaying ? I18nKey.transcription.player.seek : I18nKey.transcription.actions.locateThisRow}
        leftSection={<MapPin size={14} />}
        onClick={() => locateRow(segment, index)}
      />
    </ButtonGroup>
  )
}

/** The pressed button may go with its row, or become disabled. The keyboard then carries on in the merged text. */
async function merge(toFirst: -1 | 0, { currentTarget: button, detail: clicks }: MouseEvent): Promise<void> {
  // Looked up before the merge, because afterwards the button may be detached from the page and
  // closest would no longer reach the list.
  const list = button.closest('[data-content-menu]')
  const row = button.closest(ROW_SELECTOR)
  if (!row) return
  // Asked of the row: a button that fades out is not told when its row has moved up.
  const first = indexOfRow(row) + toFirst
  // The command always joins a row with the one below it, so merging upwards means naming the row
  // above: from row 4, toFirst -1 gives 3, and rows 3 and 4 become one.
  await mergeWithNextRow(first)
  // A click's detail counts mouse presses and is 0 when the button was triggered by key. Pointer
  // users therefore keep their focus as it is.
  if (clicks > 0) return
  requestAnimationFrame(() => {
    // Focus falls to the body when the focused button is removed. If it is on anything else by
    // now, the user has moved on and is left alone.
    if (![button, document.body].includes(document.activeElement as Element)) return
    findRow(list, first)?.querySelector<HTMLElement>('[data-edit-index]')?.focus()
  })
}

/**
 * The first row has nothing above it and the last nothing below, so those buttons are disabled.
 * This also keeps merge from being called with a first row of -1.
 */
function EditingButtons({ index, isLast }: RowActionProps) {
  return (
    <ButtonGroup>
      <QmTooltipButton
        {...SMALL}
        tooltip={I18nKey.transcription.action.mergePreviousLine}
        leftSection={<ArrowUpToLine size={14} />}
        disabled={index === 0}
        onClick={(event) => merge(-1, event)}
      />
      <QmTooltipButton
        {...SMALL}
        tooltip={I18nKey.transcription.action.mergeNextLine}
        leftSection={<ArrowDownToLine size={14} />}
        disabled={isLast}
        onClick={(event) => merge(0, event)}
      />
    </ButtonGroup>
  )
}

export function InlineRowActions(row: RowActionProps) {
  return (
    <m.div className="absolute" initial={AWAY} animate={{ opacity: 1, x: 0 }} exit={AWAY} transition={SPRING}>
      {row.mode === 'editing' ? <EditingButtons {...row} /> : <PreviewButtons {...row} />}
    </m.div>
  )
}
