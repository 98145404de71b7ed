/*
 * Runs one table of messages through the three functions for main process messages, checking that
 * they agree on what counts as a key.
 */
import { expect, test } from 'vitest'
import { isIpcI18nKey, normalizeIpcErrorMessage, resolveIpcErrorMessage } from './ipc-message'
import { I18nKey } from './keys'

/**
 * The angle brackets show that a text went through translation and was not passed on unchanged.
 */
const translate = (key: string) => `<${key}>`

// `common.cancel` is an existing key whose group is not among those accepted. `'watch.'`,
// `'error.log'` and the key with " now" after it have an accepted group, so only the lookup of the
// whole key turns them away.
test.each([
  [I18nKey.watch.fsErrors.unknown, true],
  [I18nKey.error.pleaseTryAgain, true],
  [I18nKey.common.cancel, false],
  ['watch.', false],
  ['error.log', false],
  ['error.pleaseTryAgain now', false],
  [undefined, false],
])('%s is a key: %s', (message, isKey) => {
  expect(isIpcI18nKey(message)).toBe(isKey)
  // Text that is no key comes back unchanged, and `undefined` becomes an empty string.
  expect(resolveIpcErrorMessage(message, translate)).toBe(isKey ? `<${message}>` : (message ?? ''))
  // The `watch` row matters here: its key differs from the default fallback, so it shows that a
  // key is really kept.
  expect(normalizeIpcErrorMessage(message)).toBe(isKey ? message : I18nKey.error.pleaseTryAgain)
})
