/*
 * Renders a button, or lends its look and behaviour to a child element, and can report clicks as
 * usage events. The analytics properties are split off first, so they do not end up as attributes
 * in the page.
 */
import { useRender } from '@base-ui/react/use-render'
import { type AnalyticsParamsSource, resolveAnalyticsParams, trackAnalyticsEvent } from '@renderer/services/analytics'
import { type ComponentProps, isValidElement, type MouseEvent } from 'react'
import { LoadingSpinner } from '../display/loading-spinner'
import { type ButtonSize, type ButtonVariant, buttonVariants } from './button-variants'

export interface ButtonProps extends ComponentProps<'button'> {
  variant?: ButtonVariant
  size?: ButtonSize
  /** Lends the look and behaviour to the one child element, such as a link. */
  asChild?: boolean
  loading?: boolean
  /** A usage event for each click, with what it tells. A function is asked at the click. */
  ANALYTICS_EVENT?: string
  ANALYTICS_PARAMS?: AnalyticsParamsSource
  /**
   * Counts as true when left out, but without an event name nothing is sent.
   */
  ANALYTICS_ENABLED?: boolean
}

export function Button(props: ButtonProps) {
  const { variant, size, className, asChild, loading, disabled, children, ref, onClick, ...others } = props
  const {
    ANALYTICS_EVENT: event,
    ANALYTICS_PARAMS: params,
    ANALYTICS_ENABLED: isTracked = true,
    ...attributes
  } = others
  // If the child is text or a list of several, nothing is lent and an ordinary button is drawn
  // around it.
  const lent = asChild && isValidElement(children) ? children : undefined
  const content = (
    <>
      {loading && <LoadingSpinner />}
      {children}
    </>
  )
  // A lent element keeps its own children, so no spinner is added to it; `loading` still disables
  // it.
  return useRender({
    defaultTagName: 'button',
    render: lent,
    ref,
    props: {
      ...attributes,
      onClick(click: MouseEvent<HTMLButtonElement>) {
        // The event goes out before the caller's handler, so it is not lost if that handler
        // throws.
        if (isTracked && event) trackAnalyticsEvent(event, resolveAnalyticsParams(params))
        onClick?.(click)
      },
      ...(!lent && { children: content }),
      className: buttonVariants({ variant, size, className }),
      disabled: disabled || loading,
    },
  })
}
