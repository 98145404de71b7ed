/*
 * Renders the buttons and checks what a user could notice: when they are busy, which clicks they
 * drop, how they are named and which outcome they announce. The button is found by its role, so
 * queries go through the accessibility tree rather than class names.
 */
import { lateAnswer } from '@renderer/testing/answers'
import '@renderer/testing/texts'
import { act, render, screen } from '@testing-library/react'
import user from '@testing-library/user-event'
import { expect, test, vi } from 'vitest'
import { QmButton } from './qm-button'
import { QmTooltipButton } from './qm-tooltip-button'
import { StatusButton } from './status-button'

const button = () => screen.getByRole('button')
/**
 * A busy `QmButton` sets `aria-disabled`, not `disabled`, so this attribute is the one to read.
 */
const isBusy = () => button().getAttribute('aria-disabled') === 'true'

test.each([
  ['plain', QmButton],
  ['with a tooltip', QmTooltipButton],
])('a %s button runs its work once and is busy until it ends', async (_kind, Button) => {
  const end = lateAnswer()
  const work = vi.fn(() => end.promise)
  render(<Button label="common.save" onClick={work} />)
  await user.dblClick(button())
  // The busy button has kept its focus, so Enter reaches its click handler and must be refused
  // there.
  await user.keyboard('{Enter}')
  expect([work.mock.calls.length, isBusy()]).toEqual([1, true])
  // `act` flushes the state update that follows the settled promise. Without it the next line
  // could still see a busy button.
  await act(async () => end.resolve())
  expect(isBusy()).toBe(false)
})

test('a button that pauses and goes on takes a double click for one', async () => {
  const toggle = vi.fn()
  render(<QmButton ignoresDoubleClick label="common.pause" onClick={toggle} />)
  // The second click arrives with `detail` 2, which is the one dropped.
  await user.dblClick(button())
  expect(toggle).toHaveBeenCalledOnce()
})

test('a button that is told whether it is loading never decides by itself, and submits no form', async () => {
  const submit = vi.fn()
  render(
    <form onSubmit={submit}>
      <QmButton loading={false} onClick={() => new Promise(() => {})} />
    </form>,
  )
  await user.click(button())
  expect([isBusy(), submit.mock.calls.length]).toEqual([false, 0])
})

test.each([
  [{ children: 'Own words', label: 'common.save' }, 'Own words'],
  [{ label: 'common.save', title: 'common.edit' }, 'Save'],
  [{ title: 'common.edit', tooltip: 'common.copy' }, 'Edit'],
  [{ tooltip: 'common.copy' }, 'Copy'],
])('%o is named %s', (props, name) => {
  render(<QmTooltipButton {...props} />)
  // `getByRole` throws when nothing matches, so the query itself is the assertion.
  screen.getByRole('button', { name })
})

test.each([
  [() => 'anything', 'Operation successful'],
  [() => ({ type: 'error', message: 'common.fileNotFound' }), 'File not found'],
  [() => Promise.reject(new Error('No')), 'There is a problem with the current operation, please try again'],
])('a status button reports outcome %#', async (onClick, text) => {
  render(<StatusButton label="common.copy" onClick={onClick} />)
  await user.click(button())
  expect((await screen.findByRole('alert')).textContent).toBe(text)
})
