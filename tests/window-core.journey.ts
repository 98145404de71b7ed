/*
 * Checks what the windows of the app share and keep: language, theme, microphone, saved stores,
 * script rules and the weight of their scripts. One app with fake media devices serves all tests,
 * and its localStorage carries over from one to the next. The helpers read the saved records
 * there, or replace them around a reload, after which the page has to start from what was written.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { basename, join } from 'node:path'
import { gzipSync } from 'node:zlib'
import type { MicrophoneChoice } from '@renderer/services/microphones'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { buildFolder } from '../scripts/setup/folders.mjs'
import { startApp, type TestApp } from './support/app'
import { shown } from './support/main-window'

let app: TestApp

const marks = (page: Page) =>
  page.evaluate(() => ({ language: document.documentElement.lang, theme: document.documentElement.dataset.theme }))
const savedDevices = async (): Promise<MicrophoneChoice> =>
  JSON.parse(await app.page.evaluate<string>(`localStorage.getItem('device-storage')`)).state

/**
 * Gives undefined when the saved choice matches no listed device. The list may hold null, as the
 * damaged record below does, hence the optional access.
 */
async function chosenMicrophone(): Promise<string | undefined> {
  const { inputDevices, inputDevice } = await savedDevices()
  return inputDevices.find((device) => device?.value === inputDevice)?.label
}

/** Written as the page goes: until then its stores may save, and would write over them. */
async function reloadWithSaved(records: Record<string, string>): Promise<void> {
  // The callback runs inside the page and sees nothing of this module, so the records travel as
  // its argument.
  await app.page.evaluate((saved) => {
    addEventListener('pagehide', () => {
      for (const [name, text] of Object.entries(saved)) localStorage.setItem(name, text)
    })
  }, records)
  await app.page.reload()
  await shown(app)
}

/** No screen offers this choice, so it is made in the saved record. */
async function chooseMicrophone(label: string): Promise<void> {
  const find = async () => (await savedDevices()).inputDevices.find((device) => device.label === label)
  // The device list reaches the saved record some time after the start; until the label is in it
  // there is no value to choose.
  await expect.poll(find).toBeDefined()
  const state = { ...(await savedDevices()), inputDevice: (await find())?.value }
  await reloadWithSaved({ 'device-storage': JSON.stringify({ state }) })
}

beforeAll(async () => {
  app = await startApp({ args: ['--use-fake-device-for-media-stream'] })
  await shown(app)
})

afterAll(() => app?.dispose())

test('language and theme change at once, in every window, and survive a restart as the microphone does', async () => {
  await chooseMicrophone('Fake Audio Input 2')
  await app.action('windows.openChildWindow', 'CaptionWindow')
  const caption = await app.findPage(/caption\.html/)
  await expect.poll(() => caption.evaluate(() => localStorage.getItem('html-loading-title'))).toBe('Quillmere AI')

  await app.page.getByRole('button', { name: 'Settings' }).click()
  await app.page.getByRole('radio', { name: 'Dark' }).click()
  await app.page.getByTestId('settings-general-language-select-trigger').click()
  await app.page.getByTestId('settings-general-language-option-de').click()
  await expect.poll(() => marks(app.page)).toEqual({ language: 'de', theme: 'dark' })
  // Only the language is compared here; the theme of the caption window is left open.
  await expect.poll(() => marks(caption)).toMatchObject({ language: 'de' })

  await app.restart()
  await shown(app)
  await app.page.getByRole('heading', { name: 'Sprache in Text verwandeln' }).waitFor()
  expect(await marks(app.page)).toEqual({ language: 'de', theme: 'dark' })
  await app.action('windows.openChildWindow', 'CaptionWindow')
  const next = await app.findPage(/caption\.html/)
  await expect.poll(() => marks(next)).toMatchObject({ language: 'de' })
  expect(await chosenMicrophone()).toBe('Fake Audio Input 2')

  // Not awaited yet: the call is still pending while the chooser is open, and waiting here would
  // keep the test from ever closing it.
  const choosing = app.action('file.selectFiles', {})
  const chooser = await app.findPage(/@shell\/dialog/)
  await chooser.getByRole('button', { name: 'Abbrechen' }).waitFor()
  expect(await chooser.evaluate(() => getComputedStyle(document.documentElement).colorScheme)).toBe('dark')
  // The key press closes the page it is sent to and may therefore reject, which is no failure.
  await Promise.all([choosing, chooser.keyboard.press('Escape').catch(() => {})])
})

test('damaged and older saved stores start with what can be kept', async () => {
  // Mixes a usable language with values of the wrong type. The language is kept as 'zh', while the
  // cut-off theme record yields 'light' instead of the 'dark' saved by the test before.
  const state = { language: 'zh-CN', downloadedModels: 3, modelSaveLocation: '/never/chosen', cacheLocation: [] }
  await reloadWithSaved({
    'config-storage': JSON.stringify({ state, version: 4 }),
    'theme-storage': '{"state":{"the',
    'device-storage': '{"state":{"inputDevices":[null],"inputDevice":"unplugged"}}',
  })
  await app.page.getByRole('heading', { name: '把语音变成文字' }).waitFor()
  expect(await marks(app.page)).toEqual({ language: 'zh', theme: 'light' })
  // While the list is still [null], nothing matches 'unplugged' and the label is undefined, so the
  // poll goes on until a real device is chosen.
  await expect.poll(chosenMicrophone).toMatch(/^Fake/)
})

test('a page runs no script that is not ours', async () => {
  const ran = await app.page.evaluate(async () => {
    const code = (name: string) => `document.body.dataset.ran += '${name}'`
    const blob = URL.createObjectURL(new Blob([code('blob')], { type: 'text/javascript' }))
    document.body.dataset.ran = ''
    document.body.append(Object.assign(document.createElement('script'), { text: code('inline') }))
    for (const src of [`data:text/javascript,${code('data')}`, blob]) {
      // A blocked script fires error instead of load. Either one ends the wait, else the test
      // would hang just when the block works.
      await new Promise((end) =>
        document.body.append(Object.assign(document.createElement('script'), { src, onload: end, onerror: end })),
      )
    }
    return document.body.dataset.ran
  })
  expect(ran).toBe('')
})

test('the scripts that a window needs for its first screen weigh under 400 KB, gzipped', async () => {
  const folder = join(buildFolder(), 'renderer')
  const weigh = (paths: string[]) => {
    // A Set also visits names added while it is being looped over, so imports of imports are
    // followed. Each name counts once, and two scripts that import each other do not loop forever.
    const needed = new Set(paths.map((path) => basename(path)))
    let weight = 0
    for (const name of needed) {
      const script = readFileSync(join(folder, 'assets', name), 'utf8')
      // Matches static imports only: in import("./x.js") a bracket stands before the quote, so
      // scripts loaded on demand add no weight.
      for (const [, imported] of script.matchAll(/(?:from|import)\s*"\.\/([^"]+\.js)"/g)) needed.add(imported!)
      weight += gzipSync(script).length
    }
    return weight
  }

  // The main window is weighed by what it really fetched, its language included, up to the home page with its imports.
  // What comes after that is fetched ahead for other screens.
  const fetched: string[] = []
  app.page.on('request', (request) => fetched.push(new URL(request.url()).pathname))
  await app.page.reload()
  await shown(app)
  const scripts = fetched.filter((path) => path.endsWith('.js'))
  // Cuts the list just after the home page: found at index 7, it keeps the first 8 scripts. If it
  // was never fetched, -1 + 1 keeps none and the weight is 0.
  const weights = [weigh(scripts.slice(0, scripts.findIndex((path) => path.includes('/home-page-')) + 1))]
  for (const page of readdirSync(folder).filter((name) => name.endsWith('.html'))) {
    weights.push(weigh(readFileSync(join(folder, page), 'utf8').match(/assets\/[^"]+\.js/g)!))
  }
  // Catches a weighing that found no scripts, which would otherwise pass the upper limit with
  // ease.
  expect(Math.min(...weights)).toBeGreaterThan(0)
  expect(Math.max(...weights)).toBeLessThan(400_000)
})
