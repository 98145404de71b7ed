/*
 * Drives the running application through dictations that are cancelled, broken off or left without
 * a microphone, a model, a helper or an AI answer, and checks where the words end up. One sound
 * server, one AI server and one desk are started once and shared, so the tests run in order and
 * each must leave the application able to dictate for the next. A round goes the same way
 * throughout: the key starts it, a recorded sentence is played, and the text is read back from a
 * terminal or the clipboard. The settings made by the first test hold until a later one configures
 * the desk anew.
 */
import { readdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { DEFAULT_DICTATION_REALTIME_CONFIG } from '@shared/constants/live/defaults'
import { AiServiceType } from '@shared/types/enums'
import { IpcMainSendType } from '@shared/types/ipc'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { offerDictation } from '../scripts/setup/dictation-flag.mjs'
import { type AiServer, startAiServer } from './support/ai-server'
import {
  CONTROL_RIGHT,
  configure,
  type Desk,
  HELPER,
  isReady,
  speakInto,
  startAtDesk,
  WHISPER_RUNNER,
  waitForStatus,
} from './support/dictation'
import { SENTENCES, wordErrorRate } from './support/librivox'
import { buttonOf, shown } from './support/main-window'
import { installTinyModel } from './support/models'
import { descendantsOf } from './support/processes'
import { type SoundServer, startSoundServer } from './support/sound-server'

/**
 * The tests wait for "He was not" and "man" in the running results, so another sentence here needs
 * other words there.
 */
const [, SHORT] = SENTENCES
const ESCAPE = '\x1b'

let sound: SoundServer
let desk: Desk
let ai: AiServer
let model: string

const tap = () => desk.desktop.run('xdotool', 'key', CONTROL_RIGHT)
/**
 * A failing xclip counts as an empty clipboard, which isShort rejects, so a poll simply asks
 * again.
 */
const clipboard = () => desk.desktop.run('xclip', '-selection', 'clipboard', '-o').catch(() => '')
/**
 * Looks only below the application's own process, so a program of the same name elsewhere on the
 * machine is never killed. The process is read anew at each call, because a restart gives it
 * another number. Without a match the result is undefined.
 */
const pidOf = (name: string) => descendantsOf(desk.app.process.pid!).find(({ command }) => command.includes(name))?.pid

beforeAll(async () => {
  sound = await startSoundServer()
  ai = await startAiServer()
  // The model's path is kept while the user data is prepared, since a later test moves this model
  // away and back.
  desk = await startAtDesk(sound, {
    prepare: async (userData) => {
      offerDictation(userData)
      model = await installTinyModel(join(userData, 'data', 'models'))
    },
  })
})
// The optional calls matter when the setup fails halfway: whatever was not started is still
// undefined, and what was started gets stopped all the same.
afterAll(async () => {
  await desk?.dispose()
  ai?.stop()
  sound?.stop()
})

/**
 * A small model may mishear a little: two wrong words in ten give 0.2 and pass, three give 0.3 and
 * fail. Empty text has every word missing, a rate of 1, so polling with this check waits until the
 * words have arrived.
 */
const isShort = (text: string) => wordErrorRate([{ text }], [SHORT]) < 0.3

/**
 * Returns only once the application reports that it is dictating, so a sentence played afterwards
 * does not come before the start.
 */
async function begin(): Promise<void> {
  await tap()
  await waitForStatus(desk.app, 'dictating')
}

test('Escape and silence type nothing; a program that has closed leaves its text on the clipboard', async () => {
  await configure(desk)
  const { app, desktop } = desk
  const terminal = await desk.openTerminal('terminal')
  await begin()
  await sound.speak(SHORT.path)
  // The sentence has been spoken in full, so there are words to throw away when Escape comes.
  await desktop.run('xdotool', 'key', 'Escape')
  await waitForStatus(app, 'idle')
  // This second round plays no sound at all, and is ended by the key instead of Escape.
  await begin()
  const stopped = Date.now()
  await tap()
  await waitForStatus(app, 'idle')
  // No wait for words that will not come: that would take the engine's whole patience.
  expect(Date.now() - stopped).toBeLessThan(DEFAULT_DICTATION_REALTIME_CONFIG.finalIdleTotalTimeoutMs)
  // The Escape key itself reaches the terminal, and it is the only thing there: no word of the
  // cancelled round, and nothing from the silent one.
  await expect.poll(terminal.read).toBe(ESCAPE)

  await begin()
  await sound.speak(SHORT.path)
  // Closed after the words were spoken and before the key ends the dictation, so the target is
  // gone by the time the text is to be typed.
  terminal.close()
  await tap()
  await expect.poll(clipboard).toSatisfy(isShort)
})

test('whatever fails is named in the settings, and the next dictation works', async () => {
  const { app } = desk
  const terminal = await desk.openTerminal('again')
  const dictate = speakInto(desk, terminal, sound)
  await app.page.keyboard.press('Control+,')
  await app.page.getByTestId('settings-tab-dictation').click()
  // The settings stay open to show the alerts, while the terminal takes the focus back as the
  // place for the text.
  await terminal.focus()
  const problem = app.page.getByRole('alert')

  const heard = await app.collectEvents(IpcMainSendType.DictationRunData)
  await begin()
  await sound.speak(SHORT.path)
  // Words in the running result prove that the engine is at work, so the kill below hits it in the
  // middle of the sentence. Before the first event there is nothing to compare, and the poll asks
  // again.
  await expect.poll(() => JSON.stringify(heard.at(-1))).toContain('He was not')
  // Another one goes on in its place.
  process.kill(pidOf(WHISPER_RUNNER)!, 'SIGKILL')
  await tap()
  await expect.poll(terminal.read).toSatisfy(isShort)

  // Moved instead of deleted, so that the same model can be put back. Each trouble in this test is
  // mended before the next dictation, which has to work without a restart.
  renameSync(model, `${model}.away`)
  await tap()
  // Picked by its text, so an alert with another cause does not count.
  await problem.filter({ hasText: 'missing or damaged' }).waitFor()
  renameSync(`${model}.away`, model)
  expect(await dictate(SHORT)).toSatisfy(isShort)

  // Removes the source altogether. The muted one further down still exists, and has to be named by
  // a different message.
  await sound.pactl('unload-module', 'module-remap-source')
  await tap()
  await problem.filter({ hasText: 'The microphone could not be reached' }).waitFor()
  // The source has to be loaded before it can be made the default or muted, as both commands find
  // it by the name given here.
  await sound.pactl('load-module', 'module-remap-source', 'master=mouth.monitor', 'source_name=mic')
  await sound.pactl('set-default-source', 'mic')
  await sound.pactl('set-source-mute', 'mic', '1')
  await tap()
  await problem.filter({ hasText: 'The microphone is muted' }).waitFor()
  await sound.pactl('set-source-mute', 'mic', '0')
  expect(await dictate(SHORT)).toSatisfy(isShort)

  // The old number is kept because the wait below ends only when a helper with another number
  // runs; while there is none, the old number stands in for it.
  const helper = pidOf(HELPER)!
  process.kill(helper, 'SIGKILL')
  // Until the application knows of its end, it would ask the dead one.
  await expect.poll(() => pidOf(HELPER) ?? helper).not.toBe(helper)
  // The new one binds the keys before it answers anybody.
  await app.action('cli.getFocusedWindow')
  expect(await dictate(SHORT)).toSatisfy(isShort)
})

test('a reload of the main window loses no word, while somebody speaks or afterwards', async () => {
  const { app } = desk
  // The first round reloads while the dictation is still going on, the second after the key has
  // ended it.
  for (const isOver of [false, true]) {
    const terminal = await desk.openTerminal(`reload-${isOver}`)
    const heard = await app.collectEvents(IpcMainSendType.DictationRunData)
    await begin()
    await sound.speak(SHORT.path)
    // The sound that a busy page still has goes with it.
    await expect.poll(() => JSON.stringify(heard.at(-1))).toMatch(/\bman\b/)
    // In the first round nobody presses the key a second time: the reload alone has to bring the
    // words to the terminal.
    if (isOver) await tap()
    await app.page.reload()
    await expect.poll(terminal.read).toSatisfy(isShort)
    // The new page makes dictation ready again, perhaps before anybody looks.
    await waitForStatus(app, 'idle', 'ready')
    // Until then nobody would lend the next dictation a microphone.
    await shown(app)
  }
})

test('an AI service rewrites what was said; when it breaks off or says nothing, the dictated text is typed', async () => {
  const { app } = desk
  const service = { name: 'Here', service: AiServiceType.Ollama, baseUrl: ai.url, model: 'small' }
  const { id: aiServiceId } = await app.database<{ id: number }>('aiService.addOne', service)
  const prompts = await app.database<{ id: number }[]>('dictationPrompt.getAll')
  // Saving is switched on for the history that is checked further down.
  await configure(desk, { aiServiceId, aiPromptId: prompts.find(({ id }) => id > 1)!.id, saveOption: 'SAVE' })
  const terminal = await desk.openTerminal('letter')
  const dictate = speakInto(desk, terminal, sound)
  // The answer comes in two pieces, which must arrive joined and in place of the spoken words.
  ai.answer = () => ['Dear ', 'Ada']
  expect(await dictate(SHORT, { last: 'Ada' })).toBe('Dear Ada')
  // Breaks off after its first piece, so an answer has begun but never ends. The dictated sentence
  // has to be typed then.
  ai.answer = function* () {
    yield 'Dear '
    throw new Error('gone')
  }
  expect(await dictate(SHORT)).toSatisfy(isShort)

  await buttonOf(app)('Dictation History').click()
  const rows = app.page.getByRole('row')
  // Two dictations were saved, and the heading is a row as well, which makes three. The search for
  // "Ada" leaves the heading and one entry, so two.
  await expect.poll(() => rows.count()).toBe(3)
  await app.page.getByRole('textbox', { name: 'Search' }).fill('Ada')
  await expect.poll(() => rows.count()).toBe(2)
  await buttonOf(app)('Copy').click()
  await expect.poll(clipboard).toContain('AI: Dear Ada')
  await buttonOf(app)('Delete').click()
  // Asked of the database, to see that the entry is gone there too and the other one is still
  // kept.
  await expect.poll(() => app.database<unknown[]>('dictationHistory.getAll', 1)).toHaveLength(1)

  // Escape may come only after the service was asked: earlier, it would cancel the dictation
  // itself, as in the first test, and nothing would be typed.
  let isAsked = false
  ai.answer = async function* ({ abandoned }) {
    isAsked = true
    await abandoned
    yield ''
  }
  await terminal.focus()
  // Not awaited here, because the service gives no answer until it is abandoned, and that takes
  // the Escape below.
  const dictated = dictate(SHORT)
  await expect.poll(() => isAsked).toBe(true)
  await desk.desktop.run('xdotool', 'key', 'Escape')
  expect(await dictated).toSatisfy(isShort)

  const logs = readdirSync(join(app.userData, 'data', 'logs'), { recursive: true, withFileTypes: true })
  // Directories are listed among the files and give an empty array, which flatMap drops.
  const logged = logs.flatMap((file) => (file.isFile() ? readFileSync(join(file.parentPath, file.name), 'utf8') : []))
  // Covers the program's output and the log files in one look, in upper or lower case. The AI's
  // answer must not be written to either.
  expect([app.output, ...logged].join('\n')).not.toMatch(/disposed|dear ada/i)
})

test('whoever quits in the middle finds what was said where it was dictated', async () => {
  const { app } = desk
  const terminal = await desk.openTerminal('quit')
  await begin()
  await sound.speak(SHORT.path)
  await app.endBy(async () => {
    // Not awaited, since the message box has to be answered first. The application ends while this
    // call is still open, so its failure is ignored.
    void app.action('windows.requestClose').catch(() => {})
    await app.answerMessageBox('Confirm')
  })
  // The terminal is a program of its own and outlives the application, so it can still be read
  // here.
  await expect.poll(terminal.read).toSatisfy(isShort)
  await app.start()
  await shown(app)
  await isReady(app)
})

test('with the flag off the key does nothing, and kill -9 leaves no process', async () => {
  const { app } = desk
  // The file is changed only while the application is down, so that a running one can neither miss
  // the change nor write over it.
  await app.quit()
  const file = join(app.userData, 'data', 'config.json')
  // A plain text replacement: it needs exactly this spacing in the file, and changes nothing where
  // it doesn't find it.
  writeFileSync(file, readFileSync(file, 'utf8').replace('"dictation": true', '"dictation": false'))
  await app.start()
  await shown(app)
  await app.page.getByTestId('home-card-dictation').click()
  await app.page.getByText(/in development/).waitFor()
  await tap()
  // The key was pressed just before, and still dictation was not set up.
  expect(await app.action('dictationSystem.isInitialized')).toBe(false)
  await app.quit()
  writeFileSync(file, readFileSync(file, 'utf8').replace('"dictation": false', '"dictation": true'))
  await app.start()
  await shown(app)
  await isReady(app)
  await desk.openTerminal('last')
  // Killed in the middle of a dictation, when its processes are in use. They get no word of the
  // end, so the check polls until the last one is gone.
  await begin()
  await app.kill()
  await expect.poll(() => app.leftProcesses()).toEqual([])
})
