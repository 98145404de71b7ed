/*
 * Runs both detectors on the same error, since they judge independently: a SOCKS time-out is a
 * proxy problem and a time-out at once.
 */
import { expect, test } from 'vitest'
import { detectNetworkErrorKind, isRequestTimeoutError } from './network-error'

test.each([
  [new Error('SOCKS connection timed out'), 'proxy', true],
  ['connect ETIMEDOUT', 'network', true],
  ['getaddrinfo ENOTFOUND', 'network', false],
  [undefined, undefined, false],
])('%s is of the kind %s, and a time-out: %s', (error, kind, isTimeout) => {
  expect([detectNetworkErrorKind(error), isRequestTimeoutError(error)]).toEqual([kind, isTimeout])
})
