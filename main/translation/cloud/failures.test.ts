/*
 * Checks how failures as services, sockets and proxies word them are sorted into a message key and
 * a fingerprint, and which fields an event takes over from a thrown value.
 */
import { expect, test } from 'vitest'
import { extractStructuredTranslationError, toStructuredTranslationError } from './failures'

const failed = (message: string, cause?: Error) => new Error(message, { cause })

// Each row has the key without its prefix, the fingerprint and the thrown value. In `HTTP 456 id
// 401403` the later digits must not count as a status. The proxy row shows that kind and code are
// found separately: `proxy` from the word, `timeout` from the key.
test.each([
  ['timeout', 'timeout:timeout:translation-timeout-after-30000ms', failed('Translation timeout after 30000ms')],
  [
    'invalidApiKey',
    'auth:invalid-api-key:http-403-forbidden-message-:-wrong-auth-key',
    failed('HTTP 403 Forbidden {"message": "Wrong auth key"}'),
  ],
  ['quotaExceeded', 'quota:quota-exceeded:http-403-quota-exceeded', failed('HTTP 403 Quota exceeded')],
  ['quotaExceeded', 'quota:quota-exceeded:http-456-id-401403', failed('HTTP 456 id 401403')],
  ['timeout', 'proxy:timeout:proxy.local:3128', failed('Proxy timed out at proxy.local:3128')],
  ['networkError', 'network:network-error:socket-hang-up', 'socket hang up'],
  ['networkError', 'network:network-error:10.0.0.1:7890', failed('fetch failed', failed('connect 10.0.0.1:7890'))],
  [
    'quotaExceeded',
    'quota:quota-exceeded:translation.errors.quotaexceeded',
    failed('translation.errors.quotaExceeded'),
  ],
])('%s: %s', (key, fingerprint, thrown) => {
  const error = toStructuredTranslationError(thrown)
  expect([error.message, error.fingerprint]).toEqual([`translation.errors.${key}`, fingerprint])
  // A second pass gives back the same object, so nested handlers don't wrap it again.
  expect(toStructuredTranslationError(error)).toBe(error)
})

test('an event tells only what is known of a failure', () => {
  expect(extractStructuredTranslationError(failed('translation.errors.apiKeyMissing'))).toEqual({
    errorMessage: 'translation.errors.apiKeyMissing',
  })
  // `odd` is no known kind and is dropped, and a missing fingerprint leaves no field behind.
  expect(extractStructuredTranslationError({ error: { message: 'no' }, details: 'why', kind: 'odd' })).toEqual({
    errorMessage: 'no',
    errorDetails: 'why',
  })
})
