/*
 * Draws its child elements as one joined strip, taking away the rounding and the doubled border
 * where two of them meet. With three buttons, the first loses its corners towards the second, the
 * middle one on both sides, and the last towards the middle one.
 */
import { cn } from '@renderer/utils/cn'
import { Children, type ComponentProps, cloneElement, isValidElement } from 'react'

const JOINS = {
  horizontal: { box: 'flex', toPrevious: 'rounded-l-none border-l-0', toNext: 'rounded-r-none' },
  vertical: { box: 'flex w-fit flex-col', toPrevious: 'rounded-t-none border-t-0', toNext: 'rounded-b-none' },
}

interface ButtonGroupProps extends ComponentProps<'div'> {
  orientation?: keyof typeof JOINS
}

export function ButtonGroup({ orientation = 'horizontal', className, children, ...props }: ButtonGroupProps) {
  const { box, toPrevious, toNext } = JOINS[orientation]
  // Null and false are dropped here, so a button left out by a condition does not count as first
  // or last. Bare text goes too, as it cannot take a class.
  const buttons = Children.toArray(children).filter(isValidElement<{ className?: string }>)
  return (
    <div className={cn(box, className)} {...props}>
      {buttons.map((button, index) =>
        cloneElement(button, {
          className: cn(index > 0 && toPrevious, index < buttons.length - 1 && toNext, button.props.className),
        }),
      )}
    </div>
  )
}
