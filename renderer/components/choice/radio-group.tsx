/*
 * Gives the Base UI radio button the app's look, with a check as its mark, and passes on the group
 * that holds the items unchanged.
 */
import { Radio } from '@base-ui/react/radio'
import { cn } from '@renderer/utils/cn'
import { Check } from 'lucide-react'
import type { Styled } from '../styled'

export { RadioGroup } from '@base-ui/react/radio-group'

/**
 * `className` is taken out first, otherwise the spread would replace the default classes.
 */
export function RadioGroupItem({ className, ...props }: Styled<Radio.Root.Props>) {
  return (
    <Radio.Root
      className={cn(
        'inline-grid size-4 shrink-0 place-content-center rounded-full border border-primary bg-background text-primary shadow-xs data-disabled:cursor-not-allowed data-disabled:border-input data-disabled:bg-muted data-disabled:text-muted-foreground',
        className,
      )}
      {...props}
    >
      <Radio.Indicator>
        <Check size={14} className="stroke-3 p-0.5" />
      </Radio.Indicator>
    </Radio.Root>
  )
}
