/*
 * Checks the player's source and captions, the keyboard control of the voice bar, and how both
 * views react when the file is no longer there. The tests render the real components over real
 * stores and replace only what lies outside: the bridge's answers and, in one test, the
 * controller's `toggle`. Each starts from media 1 at three seconds and half volume, and the
 * expected labels and volumes are worked out from there.
 */
import '@renderer/testing/texts'
import { QmModal } from '@renderer/components/dialog/qm-modal'
import { PageActivityProvider } from '@renderer/components/layout/page-activity'
import { initConfig } from '@renderer/config/config'
import { playbackController } from '@renderer/services/playback/playback-controller'
import { noMedia } from '@renderer/store/media/media-data'
import { useMediaStore } from '@renderer/store/media.store'
import { usePlayStore } from '@renderer/store/play.store'
import { type BridgeDouble, installBridge } from '@renderer/testing/bridge'
import { aMedia, aRun } from '@renderer/testing/records'
import type { RunHistory } from '@shared/types/records'
import { act, render, screen, waitFor } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { HeaderPlayer } from './header-player'
import { NotePlayer } from './note-player'
import { buildPlayerSource, chooseCaptionLanguage } from './player-source'
import { VoiceBar } from './voice-bar'

/**
 * Replaced before each test, so an answer that one test changes does not reach the next.
 */
let bridge: BridgeDouble

const transcripts = [{ text: 'Hello', start: 0, stop: 100 }]
/**
 * Has one segment unless `run` overrides it, which is why an override alone can take the captions
 * away or change their version.
 */
const film = (run: Partial<RunHistory> = {}) =>
  aMedia(1, { filePath: '/media/film.MP4', isVideo: true }, aRun(1, { transcripts, ...run }))
const trackAddresses = (media = film()) => buildPlayerSource(media, true, 'Both').tracks?.map(({ src }) => src)
const label = () => screen.getByTestId('note-voicebar-progress-label').textContent

beforeEach(async () => {
  // By default the file exists and still belongs to its record. The test of a lost file turns one
  // of these answers round.
  bridge = installBridge({ 'file.exists': () => true, 'media.hasOwnFile': () => true })
  await initConfig()
  useMediaStore.setState({ ...noMedia, media: aMedia(1) })
  // The progress is keyed by media id: media 1 stands at 3 seconds.
  usePlayStore.setState({ playingProgress: { 1: 3 }, playingVolume: 0.5 })
})

test('only a film with words has captions, and every change of its run gives them new addresses', () => {
  expect(trackAddresses({ ...film(), isVideo: false })).toEqual([])
  // An edit that removed every segment counts, although the original transcript still has one.
  expect(trackAddresses(film({ editTranscripts: [] }))).toEqual([])
  // The version starts with the run's id and its `updatedAt`, and the colon between them is
  // encoded as `%3A`.
  expect(trackAddresses()?.[1]).toMatch(/\/api\/captions\/bilingualism\/1\.vtt\?v=1%3A2020/)
  const runs = [
    {},
    { updatedAt: 'later' },
    { translation: [null] },
    { editTranscripts: [...transcripts, ...transcripts] },
  ]
  // The runs differ in one part of the version each: the time of change, the translation's length
  // (0 to 1) or the segment count (1 to 2). Four runs with two tracks give eight addresses, and a
  // set keeps all eight only if no two are equal.
  expect(new Set(runs.flatMap((run) => trackAddresses(film(run)))).size).toBe(runs.length * 2)
})

test('an edit hands new captions to the film that is playing, and does not replace it', () => {
  // The library's timers would look for text tracks, which only a real browser has.
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const { container, rerender } = render(<NotePlayer isVideo media={film()} />)
  const video = container.querySelector('video')
  rerender(<NotePlayer isVideo media={film({ updatedAt: 'later' })} />)
  // Compares the element itself, not its markup. A new video element would lose the position and
  // stop the playback.
  expect(container.querySelector('video')).toBe(video)
  expect(video?.querySelectorAll('track[src*=later]')).toHaveLength(2)
})

test('the bilingual captions show while there is a translation and it is switched on', () => {
  const translated = film({ translation: ['Hola'] })
  // The results are the language tags of the two caption tracks: `auto` for the bilingual one,
  // `en` for the transcript.
  expect(chooseCaptionLanguage(translated, true)).toBe('auto')
  expect(chooseCaptionLanguage(translated, false)).toBe('en')
  for (const translation of [null, ['']]) expect(chooseCaptionLanguage(film({ translation }), true)).toBe('en')
})

test('the arrow keys seek and change the volume, within their bounds', async () => {
  render(<VoiceBar />)
  // From 3 seconds a step of 5 back stops at 0, and one step up takes the volume from 0.5 to 0.55.
  await userEvent.keyboard('{ArrowLeft}{ArrowUp}')
  expect([label(), usePlayStore.getState().playingVolume]).toEqual(['00:00 / 00:01:00', 0.55])
  // Thirteen steps would reach 65 seconds but stop at the end, at 60. Eleven steps of 0.05 down
  // from 0.55 must give exactly 0, which holds only because each step is rounded.
  await userEvent.keyboard('{ArrowRight>13/}{ArrowDown>11/}')
  expect([label(), usePlayStore.getState().playingVolume]).toEqual(['00:01:00 / 00:01:00', 0])
})

test('the space bar plays, also after a click on a slider', async () => {
  const toggle = vi.spyOn(playbackController, 'toggle').mockResolvedValue('played')
  onTestFinished(() => toggle.mockRestore())
  render(<VoiceBar />)
  await userEvent.keyboard(' ')
  // A focused slider receives the key first and passes it on to the toggle itself.
  for (const slider of screen.getAllByRole('slider')) {
    slider.focus()
    await userEvent.keyboard(' ')
  }
  // One press on the page and one on each of the two sliders. A higher count would mean that the
  // slider and the page shortcut both acted on the same press.
  expect(toggle).toHaveBeenCalledTimes(3)
})

test('keys are left alone in a field, in a dialog and while the page is in the background', async () => {
  const page = (active: boolean) => (
    <PageActivityProvider active={active}>
      <input />
      <div role="dialog" tabIndex={-1} />
      <VoiceBar />
    </PageActivityProvider>
  )
  const { rerender } = render(page(true))
  for (const role of ['textbox', 'dialog']) {
    screen.getByRole(role).focus()
    await userEvent.keyboard('{ArrowRight}')
  }
  // Takes the focus out of the dialog, so that in the next step only the inactive page can hold
  // the key back.
  screen.getByRole('dialog').blur()
  rerender(page(false))
  await userEvent.keyboard('{ArrowRight}')
  rerender(page(true))
  render(<QmModal opened title="Question" />)
  await userEvent.click(document.querySelector('.qm-dialog-overlay-motion')!)
  // Makes sure that the focus is on no element. The key's target then says nothing about a dialog,
  // and only the check for an open one can stop the shortcut.
  expect(document.activeElement).toBe(document.body)
  await userEvent.keyboard('{ArrowRight}')
  // Still the starting position: not one of the four presses has moved it.
  expect(label()).toBe('00:00:03 / 00:01:00')
})

test.each([
  ['went', 'file.exists'],
  ['left its name to another recording', 'media.hasOwnFile'],
])(
  'a file that %s while the page was away is noticed on return, by the picture and by the bar',
  async (_what, asked) => {
    const page = (active: boolean) => (
      <PageActivityProvider active={active}>
        <HeaderPlayer isVideo isDisplayVideo />
        <VoiceBar />
      </PageActivityProvider>
    )
    const { rerender } = render(page(false))
    // The bar checks the file even while the page is inactive. Waiting for that first answer puts
    // a stored "exists" in place, so what follows shows that the return asks again.
    await waitFor(() => expect(useMediaStore.getState().mediaFileStatusMap[1]?.exists).toBe(true))
    bridge.answers[asked] = () => false
    rerender(page(true))
    // One button stands in place of the picture, the other is the bar's play button in its changed
    // role.
    await waitFor(() => expect(screen.getAllByRole('button', { name: 'Rebind file' })).toHaveLength(2))

    // Without a media the bar falls back to an empty position and an unknown length, and the
    // header player renders nothing.
    act(() => useMediaStore.setState({ media: null }))
    expect([label(), screen.queryByRole('status')]).toEqual(['00:00 / --', null])
  },
)

test('a WebM file shows its picture when it has one', () => {
  // The `isVideo` argument is true both times. Only the record's own flag differs, and that alone
  // decides between film and sound.
  const typeOf = (isVideo: boolean) => buildPlayerSource(aMedia(1, { filePath: '/a.webm', isVideo }), true, '').type
  expect([typeOf(true), typeOf(false)]).toEqual(['video', 'audio'])
})
