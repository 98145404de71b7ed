/*
 * Checks how long connectivity results are kept and when a second request is made, against small
 * local servers that give their listed answers in turn.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { answerWith, serve } from '../../../tests/support/file-server'
import { NetworkDetectionService } from './reachability'

afterEach(() => void vi.useRealTimers())

test('an answer counts for five minutes, whatever it says, and a failure for half a minute', async () => {
  // Only `Date` is faked. The requests are real and need working timers.
  vi.useFakeTimers({ toFake: ['Date'] })
  const network = new NetworkDetectionService()
  const github = await serve(answerWith(403), answerWith(200))
  const refused = await network.checkGitHubConnectivity(github.url)
  expect(refused).toMatchObject({ canAccess: false, errorMessage: 'HTTP 403' })
  expect((await network.checkGitHubConnectivity('http://127.0.0.1:4')).canAccess).toBe(false)
  // After one minute the failure, kept for 30 seconds, has expired, while the 403 still counts.
  // `toBe` demands the very same object, so no new request was made.
  vi.advanceTimersByTime(60_000)
  expect(await network.checkGitHubConnectivity(github.url)).toBe(refused)
  expect(network.getCacheStats()).toEqual({ total: 2, valid: 1, expired: 1 })
  // Six minutes have now passed in all, so the server is asked again and gives its second answer,
  // 200.
  vi.advanceTimersByTime(5 * 60_000)
  expect(await network.checkGitHubConnectivity(github.url)).toMatchObject({ canAccess: true })
  network.clearCache()
  expect(network.getCacheStats()).toEqual({ total: 0, valid: 0, expired: 0 })
})

test('a mirror that knows only whole requests can be reached, one that is broken cannot', async () => {
  const network = new NetworkDetectionService()
  // The broken server would answer a second request with 200. That it still counts as unreachable
  // shows that a 500 is not followed by a GET.
  const [picky, broken] = [await serve(answerWith(405), answerWith(200)), await serve(answerWith(500), answerWith(200))]
  expect((await network.testServerConnectivity(picky.url)).canAccess).toBe(true)
  expect(picky.requests.map(({ method, url }) => [method, url])).toEqual([
    ['HEAD', '/api/ytdlp/releases/latest'],
    ['GET', '/api/ytdlp/releases/latest'],
  ])
  expect((await network.testServerConnectivity(broken.url)).canAccess).toBe(false)
})
