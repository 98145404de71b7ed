import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { gzipSync } from 'node:zlib'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { buildFolder } from '../scripts/setup/folders.mjs'
import { startApp, type TestApp } from './support/app'

let app: TestApp

const started = () => app.page.locator('#loading-screen').waitFor({ state: 'hidden' })
const marks = (page: Page) =>
  page.evaluate(() => ({ language: document.documentElement.lang, theme: document.documentElement.dataset.theme }))
const chosenMicrophone = (label: string) => app.page.getByRole('combobox', { name: label }).innerText()

async function choose(list: string, option: string): Promise<void> {
  await app.page.getByRole('combobox', { name: list }).click()
  await app.page.getByRole('option', { name: option }).click()
}

beforeAll(async () => {
  app = await startApp({ args: ['--use-fake-device-for-media-stream'] })
  await started()
})

afterAll(() => app?.dispose())

test('language, theme and microphone change at once, in every window, and survive a restart', async () => {
  await app.action('windows.openChildWindow', 'CaptionWindow')
  const caption = await app.findPage(/caption\.html/)
  await expect.poll(() => caption.evaluate(() => localStorage.getItem('html-loading-title'))).toBe('Quillmere AI')

  await choose('Microphone', 'Fake Audio Input 2')
  await app.page.getByRole('radio', { name: 'Dark' }).click()
  await choose('Language', 'Deutsch')
  await expect.poll(() => marks(app.page)).toEqual({ language: 'de', theme: 'dark' })
  await expect.poll(() => marks(caption)).toMatchObject({ language: 'de' })

  await app.restart()
  await started()
  await app.page.getByText('Dunkel', { exact: true }).waitFor()
  expect(await marks(app.page)).toEqual({ language: 'de', theme: 'dark' })
  expect(await chosenMicrophone('Mikrofon')).toBe('Fake Audio Input 2')
})

test('damaged and older saved stores start with what can be kept', async () => {
  await app.page.evaluate(() => {
    const state = { language: 'zh-CN', downloadedModels: 3, modelSaveLocation: '/never/chosen', cacheLocation: [] }
    localStorage.setItem('config-storage', JSON.stringify({ state, version: 4 }))
    localStorage.setItem('theme-storage', '{"state":{"the')
    localStorage.setItem('device-storage', '{"state":{"inputDevices":[null],"inputDevice":"unplugged"}}')
  })
  await app.page.reload()
  await started()
  await app.page.getByText('深色', { exact: true }).waitFor()
  expect(await marks(app.page)).toEqual({ language: 'zh', theme: 'light' })
  expect(await chosenMicrophone('麦克风')).toMatch(/^Fake/)
})

test('a page runs no script that is not ours', async () => {
  const ran = await app.page.evaluate(async () => {
    const code = (name: string) => `document.body.dataset.ran += '${name}'`
    const blob = URL.createObjectURL(new Blob([code('blob')], { type: 'text/javascript' }))
    document.body.dataset.ran = ''
    document.body.append(Object.assign(document.createElement('script'), { text: code('inline') }))
    for (const src of [`data:text/javascript,${code('data')}`, blob]) {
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
  const weigh = (paths: string[]) =>
    paths.reduce((sum, path) => sum + gzipSync(readFileSync(join(folder, path))).length, 0)

  // The main window is weighed by what it really fetched, which includes its language.
  const fetched: string[] = []
  app.page.on('request', (request) => fetched.push(new URL(request.url()).pathname))
  await app.page.reload()
  await started()
  const weights = [weigh([...new Set(fetched)].filter((path) => path.endsWith('.js')))]
  for (const page of readdirSync(folder).filter((name) => name.endsWith('.html'))) {
    weights.push(weigh(readFileSync(join(folder, page), 'utf8').match(/assets\/[^"]+\.js/g)!))
  }
  expect(Math.min(...weights)).toBeGreaterThan(0)
  expect(Math.max(...weights)).toBeLessThan(400_000)
})
