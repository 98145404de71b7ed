/*
 * Plays speech to the running application and checks that its parts don't disturb each other. The
 * first test has an application and a tray panel of its own, and changes the language during a
 * live session. The tests of the group share a second application, for which the setup prepares a
 * watched folder and a link that waits for its download. Their order matters: the first counts
 * exactly two notes, and the later ones add recordings and restart the application. Results are
 * compared with the sentences that were played, so words that end up in the wrong place show as
 * errors.
 */
import { mkdirSync, mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { LimiterStatus } from '@main/engines/transcription-limiter'
import { Bus } from '@platform/linux/bus'
import type { LightMedia, Media } from '@shared/types/records'
import dbus from 'dbus-native'
import { afterAll, beforeAll, describe, expect, onTestFinished, test } from 'vitest'
import type { TestApp } from './support/app'
import { startBus } from './support/desktop'
import { ffmpeg, recordSpeech, SENTENCES, wordErrorRate } from './support/librivox'
import { buttonOf, goTo, shown } from './support/main-window'
import { MediaSite } from './support/media-site'
import { installTinyModel } from './support/models'
import { startRecorder } from './support/recording'
import { type SoundServer, startSoundServer } from './support/sound-server'

/**
 * The entry at index 0 is skipped. Within the group, the sources whose words are checked have
 * different sentences, so a mix-up can't pass unnoticed.
 */
const [, FIRST, SECOND, THIRD, FOURTH] = SENTENCES

let sound: SoundServer

beforeAll(async () => {
  sound = await startSoundServer()
})
// If the sound server failed to start, there is nothing to stop.
afterAll(() => sound?.stop())

/**
 * An entry of the menu, with its submenu in the same form. Separators and the like may have no
 * label.
 */
type Layout = [id: number, properties: { label?: string }, children: Layout[]]

/** A panel that shows tray icons, on a bus of its own. */
async function startPanel() {
  // The bus gets a folder of its own, and its address reaches the application through `env`, so
  // the desktop's real session bus is left alone.
  const folder = mkdtempSync(join(tmpdir(), 'qm-panel-'))
  const { address, stop } = await startBus(folder)
  const bus = new Bus(address as `unix:${string}`)
  const connection = await bus.connect()
  const name = 'org.kde.StatusNotifierWatcher'
  let destination = ''
  const watcher = {
    name,
    properties: { IsStatusNotifierHostRegistered: { type: 'b', value: true } },
    methods: {
      RegisterStatusNotifierItem: {
        in: { name: 's' },
        handler: (item: { name: string }) => {
          // The tray icon says here under which name it can be called. Until then `menu` has
          // nobody to ask, and a later registration replaces an earlier one.
          destination = item.name
        },
      },
    },
  }
  // The object is exported before the name is taken, so whoever sees the name on the bus also
  // finds the method behind it.
  await connection.export('/StatusNotifierWatcher', dbus.defineInterface(watcher))
  await connection.ownName(name)
  onTestFinished(() => {
    stop()
    rmSync(folder, { recursive: true, force: true })
  })
  return {
    env: { DBUS_SESSION_BUS_ADDRESS: address },
    async menu(): Promise<string[]> {
      const menu = { destination, path: '/MenuBar', interface: 'com.canonical.dbusmenu' }
      // Asks for everything below the root entry 0, to any depth. The answer is a revision and the
      // root, whose children are the top entries; submenus are not looked at.
      const [, [, , entries]] = await bus.call<[number, Layout]>(menu, 'GetLayout', 'iias', 0, -1, [])
      return entries.map(([, { label = '' }]) => label)
    },
  }
}

/**
 * Works from any language, since the shortcut and the test id don't depend on it, but ends only
 * when the dialog has its German title. That title is the sign that the change has arrived, so
 * callers may look for German names right away.
 */
async function chooseLanguage({ page }: TestApp, name: string): Promise<void> {
  await page.keyboard.press('Control+,')
  await page.getByTestId('settings-general-language-select-trigger').click()
  await page.getByRole('option', { name }).click()
  await page.getByRole('dialog', { name: 'Einstellungen' }).waitFor()
  await page.keyboard.press('Escape')
}

test('the language changes everywhere in the middle of a live session, which goes on', async () => {
  const panel = await startPanel()
  const app = await startRecorder(sound, { env: panel.env })
  onTestFinished(() => app.dispose())
  const { page } = app
  const button = buttonOf(app)
  await app.action('feature.setTrayEnabled', true)
  // The icon registers some time after the setting is changed, so the menu is asked until it
  // answers. Seeing the English entry first proves that the German one later comes from the
  // change.
  await expect.poll(() => panel.menu()).toContain('Settings')

  await page.getByTestId('home-card-real-time').click()
  await page.getByTestId('live-model').click()
  await page.getByRole('option', { name: 'English' }).click()
  await button('Start').click()
  await button('Pause').waitFor()
  await page.getByTestId('home-realtime-caption-toggle-button').click()
  const captions = await app.findPage(/caption\.html/)
  await sound.speak(FIRST.path)
  // Words must have been heard before the language changes, or the change would not fall into the
  // middle of a session.
  await page.getByRole('log').getByText(/\w/).first().waitFor()

  await chooseLanguage(app, 'German')
  await page.getByRole('region', { name: 'Echtzeit-Transkription' }).waitFor()
  await captions.getByRole('button', { name: 'Schließen' }).waitFor()
  // The entry sits in a closed menu, so it can only be expected in the page, not to be visible.
  await page.getByRole('menuitem', { name: 'Datei', includeHidden: true }).waitFor({ state: 'attached' })
  await expect.poll(() => panel.menu()).toContain('Einstellungen')

  await sound.speak(SECOND.path)
  // From here on the buttons are found by their German names.
  await button('Stoppen').click()
  await button('Bestätigen').click()
  await button('Details anzeigen').waitFor()
  const [{ id }] = (await app.database<LightMedia[]>('media.getAllLight')) as [LightMedia]
  const note = await app.database<Media>('media.getOne', id)
  // One sentence was spoken before the change and one after it, and both must stand in the same
  // note. If they are about equally long, losing one gives an error rate near 0.5, well over the
  // limit, while some misheard words are allowed.
  expect(wordErrorRate(note.currentRunHistory?.transcripts ?? [], [FIRST, SECOND])).toBeLessThan(0.35)
})

describe('a file, a link, a watched folder and the microphone at the same time', () => {
  // At 3 s a sentence this makes about 36 s, enough for the other sources to be started meanwhile.
  const LONG = Array.from({ length: 12 }, () => FIRST)
  let site: MediaSite
  let app: TestApp

  // The application is looked up at each use, because it doesn't exist yet when the group is set
  // up. Buttons of the same name that are hidden are passed over.
  const button = (name: string | RegExp) => buttonOf(app)(name).filter({ visible: true })
  const dialog = (name: string | RegExp) => app.page.getByRole('dialog', { name })
  // Without a name this is the watched folder itself.
  const folder = (name = '') => join(app.home, 'Recordings', name)
  // The light list comes without the words, so each note is fetched in full.
  const notes = async () => {
    const all = await app.database<LightMedia[]>('media.getAllLight')
    return Promise.all(all.map(({ id }) => app.database<Media>('media.getOne', id)))
  }
  const textOf = (note?: Media) => note?.currentRunHistory?.transcripts ?? []

  // The words of a link are kept apart from the notes. The first task is the right one as long as
  // the tests submit a single link.
  async function linkedText(): Promise<{ text: string }[]> {
    const [task] = await app.action<{ transcriptId: string }[]>('linkTranscriptionHistory.getTasks', {})
    const path = 'linkTranscriptionTranscript.getById'
    return (await app.database<{ segments: { text: string }[] }>(path, task!.transcriptId)).segments
  }

  // Returns with the session still recording; the caller has to stop it or end the application.
  async function listen(): Promise<void> {
    await goTo(app, 'Home')
    await app.page.getByTestId('home-card-real-time').click()
    await app.page.getByTestId('live-model').click()
    await app.page.getByRole('option', { name: 'English' }).click()
    await button('Start').click()
    await button('Pause').waitFor()
  }

  // Returns as soon as the page of the file is open, while its transcription still goes on.
  async function transcribe(name: string): Promise<void> {
    await goTo(app, 'Home')
    await app.dropFiles(app.page.getByTestId('home-dropzone'), [join(app.home, name)])
    await button('Confirm').click()
    await app.page.getByRole('heading', { name }).waitFor()
  }

  beforeAll(async () => {
    site = await MediaSite.start()
    app = await startRecorder(sound, { env: { QM_GITHUB_API_URL: await site.releaseDownloader() } })
    await installTinyModel(join(app.userData, 'data', 'models'))
    // The model is put in place after the start, since only then is the data folder known. The
    // page is loaded again so that it starts with the model present.
    await app.page.reload()
    await shown(app)
    // The folder is empty when the watch begins, so the files that the tests put there later are
    // new to it.
    mkdirSync(folder())
    await recordSpeech(site.path('linked.mp3'), [SECOND])
    const dropped = await recordSpeech(join(app.home, 'Dropped.mp3'), LONG)
    // An hour: it is still being heard when the application ends.
    await ffmpeg('-stream_loop', '99', '-i', dropped, '-c', 'copy', join(app.home, 'Later.mp3'))

    await goTo(app, 'Watch')
    await button('Add Folder Watch').click()
    await app.answerFileDialog(folder())
    await app.page.getByRole('switch', { name: 'Auto Export' }).click()
    await app.page.getByRole('combobox', { name: 'Export Format' }).click()
    await app.page.getByRole('option', { name: 'Srt' }).click()
    await button('Next').click()
    await dialog('Add Folder Watch').getByRole('button', { name: 'Add Watch', exact: true }).click()
    // The next step leaves this page, so the dialog has to be gone first.
    await dialog('Add Folder Watch').waitFor({ state: 'detached' })

    await goTo(app, 'Link')
    await app.page
      .getByRole('textbox', { name: /^Paste links/ })
      .filter({ visible: true })
      .fill(site.url('linked.mp3'))
    await button('Transcribe').click()
    await dialog('Install the downloader').getByRole('button', { name: 'Install the downloader' }).click()
    await dialog('Transcribe these links').getByRole('checkbox', { name: 'linked' }).waitFor()
    await dialog('Transcribe these links').getByRole('button', { name: 'Save' }).click()
    // The link is left at this point, with the download not begun, so that the test can start it
    // amid the other work.
    await button('Select Download Format').waitFor()
  })
  afterAll(async () => {
    await app?.dispose()
    await site?.stop()
  })

  test('all end with their own words', async () => {
    // The long file goes first, and the others are started without waiting for it.
    await transcribe('Dropped.mp3')
    await recordSpeech(folder('watched.mp3'), [THIRD])
    await goTo(app, 'Link')
    await button('Select Download Format').click()
    await dialog('Choose a format').getByRole('button', { name: 'Download', exact: true }).click()
    await listen()
    await sound.speak(FOURTH.path)
    await button('Stop').click()
    await button('Confirm').click()
    await button('View details').waitFor()

    await dialog(/./).getByRole('button', { name: 'Close' }).first().click()
    await goTo(app, 'Link')
    // It stands there from its end on.
    await app.page.getByRole('radio', { name: 'History Tasks' }).filter({ visible: true }).check()
    // A timeout of 0 lifts the limit of this step: the click waits for as long as the link takes.
    await app.page.getByTestId('link-card').filter({ hasText: 'linked' }).click({ timeout: 0 })
    await button('Export to Notes').waitFor()
    await goTo(app, 'Watch')
    await app.page
      .locator('[data-explorer-row]', { hasText: 'watched.mp3' })
      .getByLabel('Completed', { exact: true })
      .waitFor({ timeout: 0 })
    // The dropped file may be the last to end.
    const areFinished = async () => (await notes()).map((note) => note.currentRunHistory?.isFinished)
    // Just two are expected, the dropped file and the live session. The link and the watched file
    // don't become notes by themselves.
    await expect.poll(areFinished).toEqual([true, true])
    const all = await notes()
    const dropped = all.find(({ filePath }) => filePath.endsWith('Dropped.mp3'))
    const live = all.find(({ filePath }) => !filePath.endsWith('Dropped.mp3'))
    expect(wordErrorRate(textOf(dropped), LONG)).toBeLessThan(0.35)
    expect(wordErrorRate(textOf(live), [FOURTH])).toBeLessThan(0.35)
    expect(wordErrorRate(await linkedText(), [SECOND])).toBeLessThan(0.35)
    // Its words are stored before they are exported.
    const exported = () => wordErrorRate([{ text: readFileSync(folder('watched.srt'), 'utf8') }], [THIRD])
    // Reading fails while the file is missing, and the poll takes that as a reason to try again.
    await expect.poll(exported).toBeLessThan(0.35)
  })
  // The endings are functions, so that the application is looked up when the case runs, not when
  // the table is built.
  test.each([
    ['quitting asks once', 'quit.mp3', () => app.endBy(quit)],
    ['a kill asks nobody', 'kill.mp3', () => app.kill()],
  ])('in the middle of it all, %s; nothing is left running, and the recording is kept', async (_case, name, end) => {
    await transcribe('Later.mp3')
    await recordSpeech(folder(name), [THIRD])
    await goTo(app, 'Watch')
    await app.page
      .locator('[data-explorer-row]', { hasText: name })
      .getByLabel(/^(Pending|Converting|Transcribing)$/)
      .waitFor({ timeout: 0 })
    // Counted before the recording begins, so that a note made from it stands out after the
    // restart.
    const before = (await notes()).length
    await listen()
    await sound.speak(FOURTH.path)
    await end()
    await expect.poll(() => app.leftProcesses()).toEqual([])

    await app.start()
    await shown(app)
    const offered = app.page.getByTestId('recording-recovery')
    // The recording may be kept in either of two ways: as an offer to recover it, or already as a
    // note. Both count.
    await expect.poll(async () => (await offered.isVisible()) || (await notes()).length > before).toBe(true)
    if (await offered.isVisible()) await button('Decide later').click()
    // What was at work goes on by itself, and what had ended does not begin again.
    const { bySource } = await app.action<LimiterStatus>('transcriptionLimiter.getStatus')
    expect(bySource.link).toBe(0)
  })

  async function quit(): Promise<void> {
    // Not awaited, because the request may stay open until the box below is answered. It may also
    // fail when the application goes away, which is no error here.
    void app.action('windows.requestClose').catch(() => {})
    expect(await app.answerMessageBox('Confirm')).toContain('The current task will be stopped')
  }
})
