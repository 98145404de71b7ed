/*
 * Checks that the shimmer's second copy of a text exists only while animating and is hidden from
 * assistive technology.
 */
import { render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { ShimmerBar } from './shimmer-bar'

test('the glinting copy of a text is hidden from screen readers, and gone at rest', () => {
  const hidden = () => screen.getAllByText('Working').map((copy) => copy.getAttribute('aria-hidden'))
  const bar = (animate: boolean) => (
    <ShimmerBar as="span" variant="text" animate={animate} style={{ display: 'block' }} data-testid="bar">
      Working
    </ShimmerBar>
  )
  const { rerender } = render(bar(true))
  expect(hidden()).toEqual([null, 'true'])
  rerender(bar(false))
  expect(hidden()).toEqual([null])
  // The caller asked for `block`, but a `span` root puts its own display after the caller's style.
  expect(screen.getByTestId('bar').style.display).toBe('inline-flex')
})
