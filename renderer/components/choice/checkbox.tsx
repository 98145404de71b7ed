/*
 * Draws the Base UI checkbox with a check or a minus as its mark. Other props go to the primitive,
 * so the box may be controlled or keep its own state.
 */
import { Checkbox as Primitive } from '@base-ui/react/checkbox'
import { cn } from '@renderer/utils/cn'
import { Check, Minus } from 'lucide-react'
import type { Styled } from '../styled'

export function Checkbox({ className, ...props }: Styled<Primitive.Root.Props>) {
  // The mixed state wins over `checked` here, as it does in the primitive.
  const Mark = props.indeterminate ? Minus : Check
  return (
    <Primitive.Root
      className={cn(
        'qm-motion-highlight inline-grid size-4 shrink-0 place-content-center rounded-[4px] border border-primary bg-background align-middle text-primary-foreground shadow-xs data-checked:bg-primary data-indeterminate:bg-primary data-disabled:cursor-not-allowed data-disabled:opacity-50',
        className,
      )}
      {...props}
    >
      <Primitive.Indicator>
        <Mark size={12} className="stroke-3" />
      </Primitive.Indicator>
    </Primitive.Root>
  )
}
