import { app, dialog } from '@platform/testing'
import { Windows } from '@shared/types/windows'
import { expect, test, vi } from 'vitest'
import { openMemoryWindow } from '../../../tests/support/memory-windows'
import { handleUrl } from './deep-link'
import { registerDeepLink } from './register-deep-link'

vi.mock('@platform', () => import('@platform/testing'))

test.each([
  ['an expected link signs in', 'quillmere://login/?refreshToken=t', true, undefined, ['t']],
  ['an unexpected link signs in after a yes', 'quillmere://login?refreshToken=t', false, 0, ['t']],
  ['an unexpected link is dropped after a no', 'quillmere://login?refreshToken=t', false, 1, []],
  ['a link without a token is reported as such', 'quillmere://login', false, undefined, [null]],
  ['a longer path means nothing', 'quillmere://login/extra?refreshToken=t', true, undefined, []],
  ['another spelling means nothing', 'quillmere://Login?refreshToken=t', true, undefined, []],
  ['neither does a broken address', '://', true, undefined, []],
])('%s', async (_rule, url, isPending, response, tokens) => {
  const verifyLogin = vi.fn()
  dialog.showMessageBox.mockClear().mockResolvedValue({ response: response ?? 1 })
  await handleUrl(url, { isSignInPending: () => isPending, verifyLogin })
  expect(verifyLogin.mock.calls.flat()).toEqual(tokens)
  expect(dialog.showMessageBox).toHaveBeenCalledTimes(response === undefined ? 0 : 1)
})

test('a second start brings a minimised main window back', () => {
  const main = openMemoryWindow(Windows.MainWindow)
  main.minimize()
  registerDeepLink(Promise.resolve())
  app.emit('second-instance', ['quillmere'])
  expect([main.isVisible(), main.isFocused()]).toEqual([true, true])
})
