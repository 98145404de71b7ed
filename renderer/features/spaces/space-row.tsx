/*
 * Draws one space as a list item with its name, badges, description and buttons. It keeps no state
 * of its own: what it shows comes from the props, and presses go back to the parent through the
 * callbacks. The default space differs from the others in that it has a translated name and
 * description, a badge, and no buttons to edit or delete it.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { Badge } from '@renderer/components/display/badge'
import { TruncatedTooltipText } from '@renderer/components/display/truncated-tooltip-text'
import { useI18n } from '@renderer/components/text/use-i18n'
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import type { Space } from '@shared/types/records'
import { Check, Pencil, Star, Trash2 } from 'lucide-react'
import { useId } from 'react'
import { spaceDisplayName } from './space-name'

const texts = I18nKey.space

interface SpaceRowProps {
  space: Space
  /**
   * Decides the highlight, the tick and, together with `isSwitching`, whether the choose button is
   * marked as unavailable.
   */
  isCurrent: boolean
  /** The change to another space is under way, and no second one can begin. */
  isSwitching: boolean
  /** Of its notes. */
  count: number
  /**
   * The result is dropped, so an async handler fits, but it has to deal with its own failures. The
   * same goes for `onDelete`.
   */
  onChoose: () => unknown
  onEdit: () => void
  onDelete: () => unknown
}

export function SpaceRow({ space, isCurrent, isSwitching, count, onChoose, onEdit, onDelete }: SpaceRowProps) {
  const t = useI18n()
  const { id, isDefault } = space
  const name = spaceDisplayName(space, t)
  // The buttons carry the same labels in every row. Through `aria-describedby` this id links them
  // to their row's heading, so a screen reader can tell which space a "Delete" belongs to.
  const nameId = useId()
  // The choose button's label is picked in order: a change under way wins, even in the current
  // row, then comes "selected", then the offer to select. The tick follows the same order and is
  // absent during a change. The description falls back with `||`, so an empty text gets the "no
  // description" line just as null does. Test ids contain the space's id, and the tests find a
  // row's button by it.
  return (
    <li
      data-testid={`workspace-selector-row-${id}`}
      data-space-id={id}
      data-selected={isCurrent ? '1' : '0'}
      data-media-count={count}
      className={cn(
        'qm-motion-highlight flex items-center gap-1 rounded-xl border p-3 pl-4',
        isCurrent && 'border-primary/40 bg-primary/5',
      )}
    >
      <div className="mr-2 min-w-0 flex-1 space-y-1">
        <div className="flex items-center gap-1.5">
          <TruncatedTooltipText
            as="h3"
            id={nameId}
            text={name}
            tooltip={<p>{name}</p>}
            data-testid={`workspace-selector-row-name-${id}`}
            className="mr-0.5 font-semibold text-sm"
          />
          {isDefault && (
            <Badge size="xs" variant="outline" className="text-muted-foreground">
              <Star size={10} />
              {t(texts.defaultBadge)}
            </Badge>
          )}
          <Badge size="xs" variant="outline" className="text-muted-foreground tabular-nums">
            {t(texts.fileCount, { count })}
          </Badge>
        </div>
        <p className="wrap-anywhere line-clamp-2 text-muted-foreground text-xs">
          {isDefault ? t(texts.defaultWorkspaceDescription) : space.description || t(texts.noDescription)}
        </p>
      </div>
      {!isDefault && (
        <>
          <QmTooltipButton
            size="icon"
            variant="ghost"
            tooltip={I18nKey.common.edit}
            aria-describedby={nameId}
            leftSection={<Pencil size={14} />}
            onClick={onEdit}
          />
          <QmTooltipButton
            size="icon"
            variant="carefulIcon"
            tooltip={I18nKey.common.delete}
            aria-describedby={nameId}
            leftSection={<Trash2 size={14} />}
            onClick={onDelete}
          />
        </>
      )}
      <QmButton
        size="xs"
        variant={isCurrent ? 'text' : 'outline'}
        className="ml-1 min-w-27 aria-disabled:opacity-100"
        label={isSwitching ? I18nKey.common.inLoading : isCurrent ? texts.selectedSpace : texts.selectWorkspace}
        leftSection={isCurrent && !isSwitching && <Check size={14} />}
        // Not `disabled`: the button that was just pressed must keep the keyboard focus.
        aria-disabled={isCurrent || isSwitching}
        aria-describedby={nameId}
        data-testid={`workspace-selector-select-button-${id}`}
        onClick={onChoose}
      />
    </li>
  )
}
