import { type MouseEvent, type ReactNode, useState } from 'react'
import { LoadingSpinner } from '../display/loading-spinner'
import { useI18n } from '../text/use-i18n'
import { Button, type ButtonProps } from './button'

export interface QmButtonProps extends Omit<ButtonProps, 'onClick' | 'asChild'> {
  label?: string
  leftSection?: ReactNode
  rightSection?: ReactNode
  /** For one that appears under the pointer as another is pressed: a double click is meant for that other one alone. */
  ignoresDoubleClick?: boolean
  /** While a promise that it returns is pending the button is busy, unless `loading` is given. */
  onClick?: (event: MouseEvent<HTMLButtonElement>) => unknown
}

export function QmButton(props: QmButtonProps) {
  const { label, title, leftSection, rightSection, loading, ignoresDoubleClick, onClick, children, ...button } = props
  const t = useI18n()
  const [isWaiting, setIsWaiting] = useState(false)
  const isBusy = loading ?? isWaiting
  const isRefused = isBusy || button['aria-disabled'] === true || button['aria-disabled'] === 'true'

  async function handleClick(event: MouseEvent<HTMLButtonElement>) {
    if (isRefused || (ignoresDoubleClick && event.detail === 2)) {
      event.preventDefault()
      return event.stopPropagation()
    }
    const work = onClick?.(event)
    if (!(work instanceof Promise)) return
    setIsWaiting(true)
    try {
      await work
    } finally {
      setIsWaiting(false)
    }
  }

  const shown = isBusy && button.size === 'icon' ? undefined : children
  const content = shown ?? (label && t(label))
  const name = props['aria-label'] || (label && t(label)) || (title && t(title)) || props['aria-description']
  return (
    <Button
      type="button"
      {...button}
      aria-label={typeof shown === 'string' ? undefined : name}
      ANALYTICS_ENABLED={!isBusy && button.ANALYTICS_ENABLED}
      aria-busy={isBusy || undefined}
      // Not `disabled`, which drops the focus and would leave a keyboard user nowhere once the work is done.
      aria-disabled={isRefused || undefined}
      onClick={handleClick}
    >
      {isBusy ? <LoadingSpinner size={14} /> : leftSection}
      {typeof content === 'string' ? content && <span className="truncate">{content}</span> : content}
      {!isBusy && rightSection}
    </Button>
  )
}
