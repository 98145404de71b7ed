/*
 * Plays the question dialogs and `QmModal` through the rendered page, by role and visible text.
 * The questions are begun without awaiting them, since their promises settle only after later
 * clicks or keys. The modal tests keep `opened` in their own hands and count the calls of
 * `onClose`, because the modal only asks to be closed.
 */
import '@renderer/testing/texts'
import { act, render, renderHook, screen } from '@testing-library/react'
import user from '@testing-library/user-event'
import { expect, test, vi } from 'vitest'
import { AlertDialogProvider, showAlert, showConfirm } from './alert-dialog-provider'
import { PromptDialogProvider, usePrompt } from './prompt-dialog-provider'
import { QmModal, type QmModalProps } from './qm-modal'

/** Asks without waiting for the answer. */
function begin<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
  let answer!: Promise<Answer>
  // `act` runs its callback at once, so `answer` is set before the return, and the dialog is on
  // the page by then.
  act(() => {
    answer = ask()
  })
  return answer
}

test('a second question declines the first and gets the answer', async () => {
  const { unmount } = render(<AlertDialogProvider />)
  const first = begin(() => showAlert({ title: 'First', body: 'Only for the first' }))
  expect(screen.getAllByRole('button').map((button) => button.textContent)).toEqual(['Confirm'])
  const second = begin(() => showConfirm('common.delete'))
  expect(await first).toBe(false)
  // Title and two buttons, with no body left over from the first question.
  expect(screen.getByRole('alertdialog').textContent).toBe('DeleteCancelConfirm')
  await user.click(screen.getByRole('button', { name: 'Confirm' }))
  expect(await second).toBe(true)
  unmount()
  await expect(showAlert('Anybody?')).rejects.toThrow('AlertDialogProvider is not mounted')
})

test('a prompt refuses a blank or overlong line, answers as typed, and starts afresh each time', async () => {
  const { result } = renderHook(usePrompt, { wrapper: PromptDialogProvider })
  const first = begin(() =>
    result.current({ title: 'common.rename', body: 'Only for the first', defaultValue: 'x'.repeat(256) }),
  )
  const field = await screen.findByRole('textbox', { name: 'Rename' })
  // 256 characters are one more than the limit, so Enter brings the message instead of an answer.
  await user.type(field, '{Enter}')
  await screen.findByText(/maximum: 255/)
  await user.clear(field)
  await screen.findByText('This field is required')
  // A single space is short enough but holds no visible character, so this Enter is refused as
  // well.
  await user.type(field, ' {Enter}')
  // The refused space is still in the field: with "New " typed behind it, the answer is " New ",
  // untrimmed.
  await user.type(field, 'New {Enter}')
  expect(await first).toBe(' New ')

  const second = begin(() => result.current('Second'))
  expect((await screen.findByRole<HTMLInputElement>('textbox', { name: 'Second' })).value).toBe('')
  expect(screen.queryByText('Only for the first')).toBeNull()
  await user.click(screen.getByRole('button', { name: 'Cancel' }))
  expect(await second).toBe(false)
})

// `opened` stays true throughout, so Escape still meets an open modal after the click. If it got
// through, each count would be one higher.
test.each<[Partial<QmModalProps>, number]>([
  [{ onConfirm: async () => true }, 1],
  [{ onConfirm: async () => false }, 0],
  [{ onConfirm: async () => true, autoClose: false }, 0],
])('a modal with %o asks to close %i times, and Escape is kept from it', async (props, times) => {
  const onClose = vi.fn()
  render(<QmModal opened withFooter preventEscapeClose title="Title" onClose={onClose} {...props} />)
  await user.click(screen.getByRole('button', { name: 'Confirm' }))
  await user.keyboard('{Escape}')
  expect(onClose).toHaveBeenCalledTimes(times)
})

test('an answer that comes late does not close the next opening', async () => {
  let answer!: (isDone: boolean) => void
  const onConfirm = () => new Promise<boolean>((resolve) => (answer = resolve))
  const onClose = vi.fn()
  const modal = (opened: boolean) => <QmModal title="Title" withFooter {...{ opened, onConfirm, onClose }} />
  const { rerender } = render(modal(true))
  await user.click(screen.getByRole('button', { name: 'Confirm' }))
  // Closing ends the opening in which Confirm was clicked. The answer given below belongs to that
  // one, though the modal is open again.
  rerender(modal(false))
  rerender(modal(true))
  // The closing has also ended the loading state; otherwise the new opening would start with
  // Cancel disabled.
  expect(screen.getByRole('button', { name: 'Cancel' }).matches(':disabled')).toBe(false)
  await act(async () => answer(true))
  expect(onClose).not.toHaveBeenCalled()
})
