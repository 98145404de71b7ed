import { useRender } from '@base-ui/react/use-render'
import { type ComponentProps, isValidElement } from 'react'
import { LoadingSpinner } from '../display/loading-spinner'
import { type ButtonSize, type ButtonVariant, buttonVariants } from './button-variants'

export interface ButtonProps extends ComponentProps<'button'> {
  variant?: ButtonVariant
  size?: ButtonSize
  /** Lends the look and behaviour to the one child element, such as a link. */
  asChild?: boolean
  loading?: boolean
}

export function Button(props: ButtonProps) {
  const { variant, size, className, asChild, loading, disabled, children, ref, ...attributes } = props
  const lent = asChild && isValidElement(children) ? children : undefined
  const content = (
    <>
      {loading && <LoadingSpinner />}
      {children}
    </>
  )
  return useRender({
    defaultTagName: 'button',
    render: lent,
    ref,
    props: {
      ...attributes,
      ...(!lent && { children: content }),
      className: buttonVariants({ variant, size, className }),
      disabled: disabled || loading,
    },
  })
}
