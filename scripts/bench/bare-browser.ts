/*
 * Starts the browser by itself in a window of its own and returns its process id with a way to
 * close it. The ways of launching are tried in order, and the first whose page reaches the server
 * is kept.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { join } from 'node:path'
import { browserEnvironment, findBrowser, launchWays } from '@platform/chromium/browser/command'
import type { TestApp } from '../../tests/support/app'

/** The browser alone, with one window, started as ours is. Resolves when its page has asked the server for something. */
export async function openBareWindow(app: TestApp, isAsked: () => Promise<unknown>, address: string) {
  const ways = launchWays(process.platform, process.getuid?.() === 0)
  const profileDir = join(app.home, 'bare')
  const flags = ['--no-first-run', `--user-data-dir=${profileDir}`, `--app=${address}`]
  for (const { before, after } of ways) {
    const headless = app.desktop ? [] : ['--headless']
    const [command = '', ...args] = [...before, findBrowser(), ...after, ...flags, ...headless]
    const browser = spawn(command, args, {
      stdio: 'ignore',
      env: { ...browserEnvironment({ profileDir }), ...app.desktop?.env },
    })
    // Listened for before the race, so that an early exit is not missed. `close` waits for the
    // same promise.
    const ended = once(browser, 'exit')
    // A request proves that the page has loaded. If the process ends first, the next way gets its
    // turn.
    if (await Promise.race([isAsked().then(() => true), ended.then(() => false)])) {
      const close = () => Promise.all([ended, browser.kill()])
      return { pid: browser.pid as number, close }
    }
  }
  throw new Error('The bare browser did not start')
}
