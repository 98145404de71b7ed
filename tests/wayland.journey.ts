/*
 * Drives dictation and live transcription on one simulated Wayland desktop, with recorded speech
 * played through a sound server. The sound server, desk, editor and portals are started once and
 * shared, so the order of the tests matters: the first ends with dictation granted and four portal
 * questions counted, and the second needs both. The third uses the same app to follow the sound of
 * a single program.
 */
import { join } from 'node:path'
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest'
import { offerDictation } from '../scripts/setup/dictation-flag.mjs'
import { type Desk, type Editor, isReady, speakInto, startAtDesk } from './support/dictation'
import { recordSpeech, SENTENCES } from './support/librivox'
import { buttonOf, shown } from './support/main-window'
import { installTinyModel } from './support/models'
import { startPortals } from './support/portals'
import { Programs } from './support/programs'
import { openLive, startLive } from './support/recording'
import { type SoundServer, startSoundServer } from './support/sound-server'

const [, FIRST, THIRD, , SECOND] = SENTENCES
const TOGGLE = 'dictation.toggle'

let sound: SoundServer
let desk: Desk
let letter: Editor
let portals: Awaited<ReturnType<typeof startPortals>>

const copied = () => desk.desktop.run('xclip', '-selection', 'clipboard', '-o')
const flip = () => desk.app.page.getByTestId('dictation-switch').click()
const told = (text: RegExp) => desk.app.page.getByTestId('dictation-modal').getByText(text).waitFor()

beforeAll(async () => {
  sound = await startSoundServer()
  desk = await startAtDesk(sound, {
    env: { WAYLAND_DISPLAY: 'wayland-9', XDG_CURRENT_DESKTOP: 'GNOME' },
    prepare: async (userData) => {
      offerDictation(userData)
      await installTinyModel(join(userData, 'data', 'models'))
    },
  })
  portals = await startPortals(desk.desktop, desk.busAddress)
  letter = await desk.openEditor('letter')
})
// Stops things in the reverse order of their start. When the setup fails halfway, whatever comes
// later is still undefined, hence the optional calls.
afterAll(async () => {
  portals?.stop()
  await desk?.dispose()
  sound?.stop()
})

test('a Wayland desktop asks twice, and a refusal is told with the way back', async () => {
  await desk.app.page.getByTestId('home-card-dictation').click()
  await told(/your desktop asks twice/)
  portals.answer(false)
  await flip()
  await told(/has lent dictation no keys/)
  portals.answer(true, false)
  await flip()
  await told(/may not type yet/)
  portals.answer(true)
  await flip()
  await told(/Change them in its settings/)
  await told(/^Ctrl\+Alt\+V$/)
  await isReady(desk.app)
  // The first round stops at the refused 'keys'. The second is granted 'keys' and refused
  // 'typing'. The third asks for 'typing' alone, because the granted keys are kept.
  expect(portals.questions).toEqual(['keys', 'keys', 'typing', 'typing'])
})

test('what is said is pasted where the focus is, and nothing is asked again after a restart, also of the portals', async () => {
  await desk.desktop.run('sh', '-c', 'printf "copied before" | xclip -selection clipboard >/dev/null 2>&1')
  await letter.focus()
  const tap = async () => portals.tap(TOGGLE)
  const dictate = speakInto(desk, letter, sound)
  await dictate(FIRST, { begin: async () => portals.tap(TOGGLE, { isCtrlFirst: true }), end: tap })
  expect(await letter.read()).toMatch(/^He was not .* young man[.?]$/i)
  // Pasting must not cost the user the old clipboard. Polled, as the old text may come back only
  // after the dictated text is in the letter.
  await expect.poll(copied).toBe('copied before')

  await desk.app.restart()
  await shown(desk.app)
  await isReady(desk.app)
  await portals.restart()
  await letter.focus()
  await dictate(SECOND, { begin: tap, end: tap })
  // Still the four from the first test: one more question after either restart would make five.
  expect(portals.questions).toHaveLength(4)
})

test('one program that plays is followed live, while another talks', async () => {
  const { app, desktop } = desk
  const programs = new Programs(desktop, sound)
  onTestFinished(() => programs.stop())
  const talk = await recordSpeech(join(app.home, 'talk.wav'), Array(40).fill([THIRD, 2]).flat())
  programs.start('paplay', '--client-name=Lecture', talk)
  await openLive(app, 'real-time-app', 'Tiny')
  await startLive(app, 'Lecture')
  await buttonOf(app)('Pause').waitFor()
  await sound.speak(FIRST.path, 'speakers')
  const words = app.page.getByRole('dialog')
  await words
    .getByText(/rather selfish/i)
    .first()
    .waitFor()
  // An absence means something only once the lecture's own words have arrived, so this comes after
  // the wait.
  expect(await words.innerText()).not.toMatch(/young man/i)
})
