import { existsSync } from 'node:fs'
import path from 'node:path'
import { thisMachine } from '../../common/paths'
import { installedBrowser, SANDBOX_HELPER } from './installed.mjs'

/** A window that is given this title is captured without the browser's picker. */
export const CAPTURE_TITLE = 'Quillmere is capturing this window'

export function findBrowser(): string {
  const found = installedBrowser()
  if (!found) throw new Error('No Chromium, Chrome or Edge was found. Install one, or name it in QM_BROWSER.')
  return found
}

/** The application's own arguments that are the browser's business: a debugging port, a microphone played from a file. */
const PASSED_ON = /^--(remote-debugging-port=\d+$|use-fake-device-for-media-stream$|use-file-for-fake-audio-capture=)/

const UNWANTED_FEATURES = [
  'AutofillServerCommunication',
  'BackForwardCache',
  'GlobalMediaControls',
  'HttpsUpgrades',
  'MediaRouter',
  'OptimizationHints',
  'PreloadTopChromeWebUI',
  'SpareRendererForSitePerProcess',
  'Translate',
]

/** Only with this does a screen on Linux bring the system's sound. */
const WANTED_FEATURES = ['PulseaudioLoopbackForScreenShare']

export interface BrowserSetup {
  executable: string
  profileDir: string
  /** The port of the page server, which is the browser's proxy for every address. */
  port: number
  /** The address that a window opens with. It has no page, so the window's own replaces none. */
  blankUrl: string
  isHeadless: boolean
}

/** Behind the marker stands a link, whoever wrote it. */
export function optionsOf(commandLine: string[]): string[] {
  const marker = commandLine.indexOf('--')
  return marker < 0 ? commandLine : commandLine.slice(0, marker)
}

export function browserArguments(setup: BrowserSetup, commandLine = process.argv): string[] {
  // The first window shows before it can be given its place and frame. Nobody sees one of this size.
  const display = ['--window-size=1,1', ...(process.platform === 'linux' ? ['--ozone-platform=x11'] : [])]
  return [
    '--remote-debugging-pipe',
    `--user-data-dir=${setup.profileDir}`,
    `--app=${setup.blankUrl}`,
    `--proxy-server=127.0.0.1:${setup.port}`,
    '--proxy-bypass-list=<-loopback>',
    ...(setup.isHeadless ? ['--headless=new', '--screen-info={1920x1080}'] : display),
    // Pages record and count time while they are covered or hidden.
    '--disable-renderer-backgrounding',
    '--disable-background-timer-throttling',
    '--disable-backgrounding-occluded-windows',
    // Else a browser that is killed takes 45 s and more of saved settings with it.
    '--enable-aggressive-domstorage-flushing',
    // With the usual room for young objects, giving it back after a busy spell stops a page for 50 ms and more.
    '--js-flags=--max-semi-space-size=4',
    '--autoplay-policy=no-user-gesture-required',
    '--auto-select-screen-capture-source',
    `--auto-select-window-capture-source-by-title=${CAPTURE_TITLE}`,
    '--system-audio-capture-default_checked',
    // Nothing of the browser's own shows, asks or calls home.
    '--no-first-run',
    '--no-default-browser-check',
    '--hide-crash-restore-bubble',
    // Chrome for Testing would say in every window that it is only for tests. Other browsers don't know this one.
    '--disable-infobars',
    '--disable-background-networking',
    '--disable-breakpad',
    '--disable-component-extensions-with-background-pages',
    '--disable-component-update',
    '--disable-default-apps',
    '--disable-extensions',
    '--disable-hang-monitor',
    '--disable-pinch',
    // Its data would go past the proxy.
    '--webrtc-ip-handling-policy=disable_non_proxied_udp',
    '--disable-sync',
    '--password-store=basic',
    '--use-mock-keychain',
    `--enable-features=${WANTED_FEATURES.join(',')}`,
    `--disable-features=${UNWANTED_FEATURES.join(',')}`,
    ...optionsOf(commandLine).filter((argument) => PASSED_ON.test(argument)),
  ]
}

export function browserEnvironment(
  { profileDir }: Pick<BrowserSetup, 'profileDir'>,
  { platform, env } = thisMachine(),
): NodeJS.ProcessEnv {
  // In a locale that is not UTF-8, or not installed, the browser loses dropped files whose names are not ASCII.
  const locale = { LC_ALL: 'C.UTF-8', LANGUAGE: env.LANGUAGE || env.LC_ALL || env.LC_MESSAGES || env.LANG }
  // Only a browser that belongs to the user asks for it, such as the one that the set-up fetched.
  const helper = existsSync(SANDBOX_HELPER) && { CHROME_DEVEL_SANDBOX: SANDBOX_HELPER }
  const crashReports = { BREAKPAD_DUMP_LOCATION: path.join(profileDir, 'Crash Reports') }
  return { ...helper, ...env, ...(platform === 'linux' && locale), ...crashReports }
}

export interface LaunchWay {
  /** The words before the browser's executable, and after it. */
  before: string[]
  after: string[]
  isSandboxed: boolean
}

/** The ways to start the browser, in the order in which to try them. Only root ever goes without the sandbox. */
export function launchWays(platform: NodeJS.Platform, isRoot: boolean): LaunchWay[] {
  if (platform !== 'linux' || !isRoot) return [{ before: [], after: [], isSandboxed: true }]
  // Chromium refuses its sandbox to root. In a user namespace root goes by another number, so the sandbox is on and
  // root's files, display and sound stay within reach.
  return [
    { before: ['unshare', '--user', '--map-user=65534', '--map-group=65534'], after: [], isSandboxed: true },
    { before: [], after: ['--no-sandbox', '--test-type'], isSandboxed: false },
  ]
}

/** Whether a browser that ended at once says that this machine cannot have a sandbox. */
export const blamesSandbox = (output: string) => /sandbox|namespace|unshare/i.test(output)
