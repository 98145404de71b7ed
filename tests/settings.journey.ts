/*
 * Works through the settings dialog as a user would: the proxy, the cache folder, the look of the
 * panels, and the keyboard alone. A small proxy inside the test process plays both the gatekeeper
 * and the site behind it. The tests share one application and build on each other: the first quits
 * it and has to start it again for the next, and the last begins with the dark theme that the
 * panel checks chose.
 */
import { once } from 'node:events'
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { I18N_NAMESPACES } from '@shared/i18n/keys'
import type { Locator } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startApp, type TestApp } from './support/app'
import { buttonOf } from './support/main-window'
import { seriousFindings } from './support/screen-checks'

/**
 * A space and an ampersand stay as they are in JSON, so a search for the plain text finds the
 * password there too.
 */
const PASSWORD = 'tr0ub4dor &3'
/**
 * The value that HTTP Basic authentication sends: user and password joined by a colon, in Base64.
 */
const LOGIN = `Basic ${Buffer.from(`ann:${PASSWORD}`).toString('base64')}`
/**
 * Finds texts that were not translated: a namespace, a dot and at least four letters, or a
 * placeholder left in double braces. For a namespace ns, ns.title is found and ns.ok is not.
 */
const TRANSLATION_KEY = new RegExp(`\\b(${I18N_NAMESPACES.join('|')})\\.[a-zA-Z]{4,}[\\w.]*|{{\\w+}}`, 'g')

/** Lets only Ann through, and then plays the site as well. */
const proxy = createServer((_, response) => response.end()).on('connect', (request, socket) => {
  if (request.headers['proxy-authorization'] !== LOGIN) return void socket.end('HTTP/1.1 407 Who is there\r\n\r\n')
  socket.write('HTTP/1.1 200 Connection established\r\n\r\n')
  // Hands the tunnel back to the same server as a fresh connection, so the request inside it gets
  // the empty response above and no outside site is needed.
  proxy.emit('connection', socket)
})

let app: TestApp

const button = (name: string) => buttonOf(app)(name)
const field = (label: string) => app.page.getByLabel(label, { exact: true })
const hasFocus = (control: Locator) => control.evaluate((element) => element === document.activeElement)
const marks = () => app.page.evaluate(() => [document.documentElement.lang, document.documentElement.dataset.theme])

const proxySwitch = () => app.page.getByRole('switch', { name: 'Use a proxy' })

async function press(...keys: string[]): Promise<void> {
  for (const key of keys) await app.page.keyboard.press(key)
}

async function tabTo(control: Locator): Promise<void> {
  // The focus is checked before each press, so a control that has it already costs none; after 40
  // presses the expectation below reports the failure.
  for (let presses = 0; presses < 40 && !(await hasFocus(control)); presses++) await press('Tab')
  expect(await hasFocus(control)).toBe(true)
}

async function openSettings(): Promise<void> {
  await app.page.getByRole('heading', { level: 1 }).waitFor()
  await press('Control+,')
  await app.page.getByTestId('settings-general-enable-proxy-switch').waitFor()
}

async function closeSettings(): Promise<void> {
  await press('Escape')
  await app.page.getByRole('dialog').waitFor({ state: 'detached' })
}

async function testConnection(result: string): Promise<void> {
  await button('Test connection').click()
  await app.page.getByText(result).waitFor()
}

beforeAll(async () => {
  await once(proxy.listen(0, '127.0.0.1'), 'listening')
  app = await startApp({ env: { QM_PROXY_TEST_URLS: 'http://site.example/' } })
})

afterAll(async () => {
  proxy.close().closeAllConnections()
  await app?.dispose()
})

test('the proxy keeps its password over a restart, and no file holds it in the clear', async () => {
  await openSettings()
  await proxySwitch().click()
  await field('Host').fill('127.0.0.1')
  await field('Port').fill(String((proxy.address() as AddressInfo).port))
  await field('User name').fill('ann')
  await field('Password').fill('wrong')
  await testConnection('Not connected: Proxy connection failed')
  await field('Password').fill(PASSWORD)
  await testConnection('The proxy works')
  // Switched back before the restart, so that the same single click is needed again afterwards.
  await proxySwitch().click()

  await app.restart()
  await openSettings()
  await proxySwitch().click()
  await testConnection('The proxy works')
  // The connection test has just passed with the saved password, yet the field stays empty until
  // Show is pressed.
  expect(await field('Password').inputValue()).toBe('')
  await button('Show').click()
  await button('Hide').waitFor()
  expect([await field('Password').inputValue(), await field('Password').getAttribute('type')]).toEqual([
    PASSWORD,
    'text',
  ])

  const pageStorage = await app.page.evaluate(() => JSON.stringify([localStorage, sessionStorage]))
  // Makes sure that the proxy settings are in this storage at all; otherwise the missing password
  // would prove nothing. The \W+ spans the quotes and backslashes of JSON inside JSON.
  expect(pageStorage).toMatch(/username\W+ann/)
  expect(pageStorage + app.output).not.toContain(PASSWORD)
  await closeSettings()

  // Only now has the browser written everything, and stopped moving its files about.
  await app.quit()
  await expect.poll(() => app.leftProcesses()).toEqual([])
  const ownFiles = readdirSync(app.userData, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile() && /\.(json|jsonl|log|ldb)$/.test(entry.name))
    .map((entry) => join(entry.parentPath, entry.name))
  // An empty list would let the next check pass without reading a file.
  expect(ownFiles.length).toBeGreaterThan(0)
  expect(ownFiles.filter((file) => readFileSync(file).includes(PASSWORD))).toEqual([])
  await app.start()
})

test("the cache is cleared, and a folder of the user's own files never is", async () => {
  await openSettings()
  // The path is read from the button's own text, and cache keeps this first path even after the
  // folder is changed.
  const cache = await app.page.getByRole('group', { name: 'Cache folder' }).getByRole('button').first().innerText()
  const letters = join(app.home, 'letters')
  mkdirSync(letters)
  writeFileSync(join(letters, 'one.txt'), 'text')
  const clearCache = async () => {
    writeFileSync(join(cache, 'one.txt'), 'text')
    await button('Clear cache').click()
    await app.page.getByRole('alertdialog').getByRole('button', { name: 'Clear cache' }).click()
    await app.page.getByText('Cache cleared').first().waitFor()
    await expect.poll(() => existsSync(join(cache, 'one.txt'))).toBe(false)
  }
  await clearCache()

  await button('Change cache folder').click()
  await button('Confirm').click()
  await app.answerFileDialog(letters)
  await button(letters).waitFor()
  await clearCache()
  // The user's file has the same name as the one written to the cache, and has to outlast a
  // clearing after its folder was chosen.
  expect(readdirSync(letters)).toEqual(['one.txt'])
  await app.page.reload()
})

test.each(['Light', 'Dark'])('every panel has its names, contrast and texts in the %s theme', async (theme) => {
  await openSettings()
  await app.page.getByRole('radio', { name: theme }).click()
  for (const tab of await app.page.getByRole('tab').all()) {
    await tab.click()
    await app.page.getByRole('tabpanel').getByRole('button').first().waitFor()
    expect(await seriousFindings(app.page, '[role=dialog]')).toEqual([])
    // This also holds what only a screen reader says.
    expect((await app.page.getByRole('dialog').ariaSnapshot()).match(TRANSLATION_KEY)).toBeNull()
  }
  await closeSettings()
})

test('with the keyboard alone, theme and language change at once and survive a restart', async () => {
  await openSettings()
  await tabTo(app.page.getByRole('tab', { name: 'General' }))
  await press('ArrowDown', 'ArrowDown')
  await tabTo(app.page.getByRole('switch', { name: 'Use the GPU' }))
  await press('Space')
  await tabTo(app.page.getByRole('tab', { name: 'Transcription', exact: true }))
  await press('ArrowUp', 'ArrowUp')

  await app.page.getByRole('radio', { name: 'Dark' }).waitFor()
  await tabTo(app.page.getByRole('radio', { checked: true }))
  // The last test left the dark theme on.
  await press('ArrowLeft')
  // Read without polling: the theme has to change with the key press itself.
  expect(await marks()).toEqual(['en', 'light'])
  await press('ArrowRight')
  await press('Tab', 'Enter')
  await expect.poll(() => hasFocus(app.page.getByRole('option', { name: 'English' }))).toBe(true)
  // Typing a letter moves to an entry of the open list that begins with it, and Enter takes it.
  await press('g', 'Enter')
  await app.page.getByRole('dialog', { name: 'Einstellungen' }).waitFor()
  expect(await marks()).toEqual(['de', 'dark'])

  await app.restart()
  await openSettings()
  expect(await marks()).toEqual(['de', 'dark'])
  expect(await app.page.getByTestId('settings-general-language-select-trigger').innerText()).toBe('Deutsch')
  // Found by test id, since the names on the screen are German now.
  await app.page.getByTestId('settings-tab-transcription').click()
  expect(await app.page.getByRole('switch').first().isChecked()).toBe(true)
})
