/*
 * Runs a fresh `PlaybackControllerService` against mocked hosts and the real play store, then
 * checks what the hosts were called with and what the store holds. The hotkey filter, the player
 * error mapping, the rehydration of the play store and its default media id are checked here too,
 * without the controller. Tests that depend on the seek guard or on the handover between players
 * use fake timers, because both are measured in time.
 */
import { useMediaStore } from '@renderer/store/media.store'
import { usePlayStore } from '@renderer/store/play.store'
import type { Media } from '@shared/types/records'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { shouldHandlePlaybackPageHotkey } from './page-hotkeys'
import { PlaybackControllerService } from './playback-controller'
import { getPlyrErrorHandlingResult } from './player-error'

const state = usePlayStore.getState
let controller: PlaybackControllerService

/**
 * It has no `isPlaying`, so `toggle` falls back on the `isPlaying` of the store, which tests set
 * through `notifyPlayState`.
 */
const createHost = (ready = true) => ({
  isReady: vi.fn(() => ready),
  play: vi.fn(async () => {}),
  pause: vi.fn(),
  seek: vi.fn(),
  setVolume: vi.fn(),
})

beforeEach(() => {
  // The store is shared by the tests of this file. The controller is made anew as well, because a
  // queued play and the last seek live in the instance, not in the store.
  usePlayStore.setState(usePlayStore.getInitialState())
  controller = new PlaybackControllerService()
})
afterEach(() => void vi.useRealTimers())

test('commands given before a player is ready reach it when it is', async () => {
  expect(await controller.play('a')).toBe('queued')
  controller.seek('a', 42, { origin: 'user' })
  controller.setVolume(1.3)
  const host = createHost(false)
  const registration = controller.registerHost('a', host)
  expect(host.seek).not.toHaveBeenCalled()

  host.isReady.mockReturnValue(true)
  await registration.notifyReady()
  // The seek to 42 came before any host, so it reached only the store, and readiness passes it on.
  // The volume 1.3 was clamped to 1 on its way into the store.
  expect([host.seek, host.setVolume, host.play].map(({ mock }) => mock.calls)).toEqual([[[42]], [[1]], [[]]])
  expect(state()).toMatchObject({ activeMediaId: 'a', isReady: true, lastUserSeek: { mediaId: 'a', token: 1 } })
})

test('commands for other media leave the player alone, and any pause cancels a queued play', async () => {
  const [a, b] = [createHost(), createHost()]
  controller.registerHost('b', b).notifyPlayState(true)
  expect(controller.pause('a')).toBe('blocked')
  expect(await controller.toggle('a')).toBe('queued')
  // Pausing b also drops the play queued for a one line earlier. Without that, registering a below
  // would start it.
  expect(await controller.toggle('b')).toBe('paused')
  controller.registerHost('a', a)
  // No await is needed first: a ready host with a queued play is started within `registerHost`
  // itself, so a wrong start would already be counted.
  expect([a.play, b.play, b.pause].map(({ mock }) => mock.calls.length)).toEqual([0, 0, 1])
})

test.each([
  ['at once', 1],
  ['later', 0],
])('a player that takes the place of one that played, %s, is started %i times', async (when, starts) => {
  // Unregistering a playing host queues a play and sets a timer that drops it if no host for the
  // media is there by then. Fake timers let the test decide which comes first, the timer or the
  // next host.
  vi.useFakeTimers()
  const first = controller.registerHost('a', createHost())
  first.notifyPlayState(true)
  first.unregister()
  if (when === 'later') vi.runAllTimers()
  const next = createHost(false)
  const registration = controller.registerHost('a', next)
  // In the first case the timer fires only here, when the successor is registered but not ready
  // yet. The queued play must survive that and wait for `notifyReady`.
  vi.runAllTimers()
  next.isReady.mockReturnValue(true)
  await registration.notifyReady()
  expect(next.play).toHaveBeenCalledTimes(starts)
})

test('two quick plays start the player once, and a refusal is stored', async () => {
  const host = createHost()
  host.play.mockRejectedValueOnce(new Error('refused'))
  controller.registerHost('a', host)
  // The mock rejects only once, so a second start would have answered 'played'. Two failures show
  // that both calls shared one promise.
  expect(await Promise.all([controller.play('a'), controller.play('a')])).toEqual(['failed', 'failed'])
  expect(state().playbackError).toBe('refused')
  expect(await controller.play('a')).toBe('played')
  expect(state().playbackError).toBeNull()
  // The host stops being ready without reporting it. `play` asks the host again, corrects the
  // store and queues.
  host.isReady.mockReturnValue(false)
  expect([await controller.play('a'), state().isReady]).toEqual(['queued', false])
})

test('nothing that a replaced player says or does marks its successor', async () => {
  const old = createHost()
  old.play.mockRejectedValue(new Error('late'))
  const oldRegistration = controller.registerHost('a', old)
  // Deliberately not awaited: b has to take over while the play of the old host is still
  // unsettled.
  const latePlay = controller.play('a')
  controller.registerHost('b', createHost()).notifyPlayState(true)
  oldRegistration.notifyError('late too')
  oldRegistration.unregister()
  expect(await latePlay).toBe('failed')
  expect(state()).toMatchObject({ activeMediaId: 'b', isPlaying: true, playbackError: null })
})

test.each([
  [41.8, 299, 42],
  [42.1, 0, 42.1],
  [41.8, 301, 41.8],
])('a report of %d, %d ms after a seek to 42, leaves %d', (time, afterMs, expected) => {
  // This has to precede the seek, which notes `Date.now()`; advancing the timers then moves that
  // clock too.
  vi.useFakeTimers()
  const registration = controller.registerHost('a', createHost())
  controller.seek('a', 42)
  vi.advanceTimersByTime(afterMs)
  registration.notifyTimeUpdate(time)
  expect(state().playingProgress.a).toBe(expected)
})

test.each([
  [3, -5, 100, 0],
  [98, 5, 100, 100],
  [30, 5, undefined, 35],
])('from %d a step of %d within %s ends at %d', (from, step, duration, expected) => {
  // No host is registered, so the position comes from the store alone. The number 7 and the text
  // '7' must lead to the same stored position.
  controller.seek(7, from)
  expect(controller.fastForward('7', step, duration)).toBe(expected)
})

test('a restart keeps the volume and every sound position, and nothing about the player', async () => {
  const player = { activeMediaId: 'a', isPlaying: true, isReady: true }
  const saved = { playingVolume: 0.8, playingProgress: { a: 12, b: 'x' }, ...player }
  localStorage.setItem('play-storage', JSON.stringify({ state: saved, version: 0 }))
  await usePlayStore.persist.rehydrate()
  expect(state()).toMatchObject({ playingVolume: 0.8, activeMediaId: null, isPlaying: false, isReady: false })
  expect(state().playingProgress).toEqual({ a: 12 })
})

test.each([
  ['<p><b></b></p>', true],
  ['<button><b></b></button>', false],
  ['<div class="plyr"><b></b></div>', false],
  ['<div contenteditable><b></b></div>', false],
  ['<span role="switch"><b></b></span>', false],
  ['<div contenteditable="false"><b></b></div>', true],
])('a key in %s is a playback shortcut: %s', (markup, expected) => {
  // The target is the inner `b`, so the refusals depend on the search through its ancestors. A
  // bare `contenteditable` has the empty string as its value, which the selector lists separately
  // from "true".
  document.body.innerHTML = markup
  expect(shouldHandlePlaybackPageHotkey(document.querySelector('b'))).toBe(expected)
})

test.each([
  [undefined, { kind: 'ignore', reason: 'missing-media-error' }],
  [1, { kind: 'ignore', reason: 'aborted' }],
  [4, { kind: 'media-error', name: 'MEDIA_ERR_SRC_NOT_SUPPORTED' }],
  [7, { kind: 'media-error', name: 'UNKNOWN' }],
])('player error code %s', (code, expected) => {
  const event = { type: 'error', detail: { plyr: { media: { error: code && { code } } } } }
  expect(getPlyrErrorHandlingResult(event)).toMatchObject(expected)
})

test('a position without a media id is that of the open note, if there is one', () => {
  usePlayStore.setState({ playingProgress: {} })
  // No note is open yet, so this 3 has no media to belong to and must leave no entry behind.
  state().actions.setPlayingProgress(3)
  // `beforeEach` resets only the play store, so this note stays open for tests added below.
  useMediaStore.setState({ media: { id: 7 } as Media })
  state().actions.setPlayingProgress(4)
  expect(state().playingProgress).toEqual({ 7: 4 })
})

test('a failure outlasts the pause that follows it, and ends when playback starts', () => {
  const registration = controller.registerHost(1, createHost())
  registration.notifyError('unreadable')
  registration.notifyPlayState(false)
  expect(state().playbackError).toBe('unreadable')
  registration.notifyPlayState(true)
  expect(state().playbackError).toBeNull()
})
