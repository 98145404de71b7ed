/*
 * Puts a text inside a tooltip and, unless told otherwise, cuts it to one line with an ellipsis.
 */
import { cn } from '@renderer/utils/cn'
import type { ComponentProps, ElementType, ReactNode } from 'react'
import { QmTooltipContent } from '../overlay/qm-tooltip'

type TruncatedTooltipTextProps<Tag extends ElementType> = Omit<ComponentProps<Tag>, 'children'> & {
  as?: Tag
  text: ReactNode
  tooltip?: ReactNode
  /**
   * An inline element such as the default `span` cannot clip its overflow, so this switches on
   * `block` together with the cut.
   */
  truncate?: boolean
  className?: string
}

export function TruncatedTooltipText<Tag extends ElementType = 'span'>(props: TruncatedTooltipTextProps<Tag>) {
  const { as: Element = 'span', text, tooltip, truncate = true, className, ...attributes } = props
  return (
    <QmTooltipContent tooltip={tooltip}>
      <Element className={cn(truncate && 'block min-w-0 truncate', className)} {...attributes}>
        {text}
      </Element>
    </QmTooltipContent>
  )
}
