/*
 * Runs the installer against a local media site that plays both GitHub and the mirror. The site is
 * started once for all tests, while the release target is made anew before each, so addresses that
 * a test writes into its target do not carry over. The first tests go through whole installations,
 * good and spoiled. The tables at the end check version order, error types and file names without
 * a server.
 */
import { readFile, writeFile } from 'node:fs/promises'
import { CONFIG } from '@main/core/config'
import { configStore } from '@main/core/config-store'
import { I18nKey } from '@shared/i18n/keys'
import { YtDlpErrorType as Type } from '@shared/link/downloader'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { sendFile } from '../../../tests/support/file-server'
import { installYtDlp } from '../../../tests/support/link-engine'
import { MediaSite } from '../../../tests/support/media-site'
import { recordEvents } from '../../../tests/support/ml-engine'
import { detectYtDlpErrorType } from './failures'
import { type ReleaseTarget, selectAssetName } from './releases'
import { compareYtDlpVersions, hasYtDlpUpdate } from './versions'
import { YtDlpAction } from './yt-dlp.action'

// The platform module is replaced by its testing variant for all the modules loaded here.
vi.mock('@platform', () => import('@platform/testing'))

const errors = I18nKey.linkTranscription.settings.engineErrors
const VERSION = '2026.12.12'
let site: MediaSite
let target: ReleaseTarget

beforeAll(async () => {
  site = await MediaSite.start()
})
beforeEach(async () => {
  // With an empty mirror address only GitHub's side is asked. The mirror test sets its own
  // address.
  target = { platform: 'linux', arch: 'x64', apiUrl: await site.releaseDownloader(), mirrorUrl: '' }
})
afterAll(() => site.stop())

test('a checked program is installed once, however many ask, and a newer release is an update', async () => {
  const events = recordEvents()
  const action = new YtDlpAction(target)
  expect(await action.getStatus()).toMatchObject({ installed: false, updateAvailable: false })
  // Both calls start before either has finished. The single finish event below shows that they
  // shared one download.
  const answers = await Promise.all([action.downloadLatest(), action.downloadLatest()])
  expect(answers).toEqual([answers[0], expect.objectContaining({ success: true, installedVersion: VERSION })])
  expect(events('ytdlp.download.finish')).toEqual([{ success: true }])
  expect(events('ytdlp.download.progress').at(-1)).toMatchObject({ percentage: 100, tag: 'yt-dlp' })

  // The site now offers a later release, while the program on disk remains the earlier one.
  await site.releaseDownloader('2027.01.01')
  const newer = { installed: true, installedVersion: VERSION, latestVersion: '2027.01.01', updateAvailable: true }
  expect(await action.checkForUpdates()).toMatchObject({ ...newer, hasError: false })
  expect(await action.getStatus()).toMatchObject(newer)
})

// Each case names the fault, a function that brings it about, and the error type expected. The
// digest of 64 times "a" has the right form but does not fit the file; "nothing" is no digest at
// all, so the release is refused before any download.
test.each<[string, (target: ReleaseTarget) => unknown, Type]>([
  ['another program than was released', () => site.releaseDownloader(VERSION, 'a'.repeat(64)), Type.FileCorrupted],
  ['a release that vouches for nothing', () => site.page('SHA2-256SUMS', 'nothing  yt-dlp'), Type.FileCorrupted],
  ['a server that refuses', (to) => Object.assign(to, { apiUrl: site.url('nowhere') }), Type.NetworkError],
  ['a server that is not there', (to) => Object.assign(to, { apiUrl: 'http://127.0.0.1:4' }), Type.NetworkError],
])('%s leaves the installed program as it is', async (_fault, spoil, type) => {
  await installYtDlp()
  // The spoiling comes after a good installation, so there is a program that the failed download
  // could damage.
  await spoil(target)
  const events = recordEvents()
  const action = new YtDlpAction(target)
  expect(await action.downloadLatest()).toMatchObject({ success: false, errorMessage: errors[type] })
  expect(events('ytdlp.error')).toMatchObject([{ message: errors[type] }])
  expect(await action.checkForUpdates()).toMatchObject({ installed: true, installedVersion: VERSION })
})

test('a program that does not run is not installed', async () => {
  // The installed program is a script that prints 1.0. Finding this text again at the end proves
  // that the file was not replaced.
  await writeFile(CONFIG.libs.ytdlBin, '#!/bin/sh\necho 1.0', { mode: 0o755 })
  const broken = Buffer.from('#!/bin/sh\nexit 1')
  site.answer('yt-dlp_linux', sendFile(broken))
  // The list gets the broken file's real digest. Otherwise the checksum would refuse the file, and
  // its failure to run would never be tested.
  const digest = await crypto.subtle.digest('SHA-256', broken)
  site.page('SHA2-256SUMS', `${Buffer.from(digest).toString('hex')}  yt-dlp_linux`)
  expect(await new YtDlpAction(target).downloadLatest()).toMatchObject({ errorMessage: errors.installationFailed })
  expect(await readFile(CONFIG.libs.ytdlBin, 'utf8')).toContain('1.0')
})

test('where GitHub cannot be reached, the mirror has the program, except behind a proxy and on Linux', async () => {
  configStore.setValue('ytdlpInstalledVersion', undefined)
  const release = { version: VERSION, assets: { mac: { name: 'yt-dlp_macos' } } }
  site.page('api/ytdlp/releases/latest', JSON.stringify(release))
  site.answer(`api/ytdlp/download/mac/${VERSION}`, sendFile(await readFile(site.path('speech.mp3'))))
  // Nothing answers at this GitHub address, so the connectivity check fails and the mirror is
  // chosen. The platform must not be Linux, for which the mirror is never used.
  const mirrored: ReleaseTarget = { ...target, platform: 'darwin', apiUrl: 'http://127.0.0.1:4' }
  // Paths are added with a slash of their own, so the last character of the site's address is cut
  // off.
  mirrored.mirrorUrl = site.url('').slice(0, -1)
  const action = new YtDlpAction(mirrored)
  expect(await action.checkForUpdates()).toMatchObject({ latestVersion: VERSION, hasError: false })
  const onLinux = new YtDlpAction({ ...mirrored, platform: 'linux' })
  expect(await onLinux.checkForUpdates()).toMatchObject({ hasError: true, errorKey: errors.networkError })

  // Later it is the other way round.
  site.page('api/ytdlp/releases/latest', '{}')
  site.page('', 'The API')
  // The first check had settled on the mirror, so the next one asks it again, fails on the empty
  // release and drops the choice. The download then chooses anew and finds GitHub at the new
  // address, with a digest that does not fit. The address reaches the action through the target
  // object it was given.
  mirrored.apiUrl = await site.releaseDownloader(VERSION, 'a'.repeat(64))
  expect(await action.checkForUpdates()).toMatchObject({ hasError: true })
  expect(await action.downloadLatest()).toMatchObject({ errorMessage: errors.fileCorrupted })
})

// The last column is the sign of the comparison. Parts count as numbers, so "02" equals "2" and 10
// is above 9, although as text "1.10" would sort before "1.9". Missing parts count as 0.
test.each([
  ['1.02.3', '1.2.3', 0],
  ['1.2', '1.2.1', -1],
  ['1.10', '1.9', 1],
  ['1.2.0', '1.2', 0],
])('version %s against %s: %i', (one, other, order) => {
  expect(compareYtDlpVersions(one, other)).toBe(order)
  expect(hasYtDlpUpdate(one, other)).toBe(order < 0)
})

// With an empty message only the status can decide. An undefined status becomes 0, which leaves
// the decision to the words.
test.each([
  ['', 403, Type.ApiRateLimit],
  ['', 502, Type.NetworkError],
  ['connect ECONNREFUSED 127.0.0.1:9', undefined, Type.NetworkError],
  ['Proxy Authentication Required', undefined, Type.ProxyError],
  ['no space left on device', undefined, Type.InsufficientSpace],
  ['fetch failed', undefined, Type.FetchVersionFailed],
  ['', undefined, Type.UnknownError],
])('"%s" with status %s is of the kind %s', (message, status, type) => {
  expect(detectYtDlpErrorType(message, status)).toBe(type)
})

test('each machine gets the file that needs nothing else', () => {
  // `riscv64` has no Linux file of its own and falls back to plain `yt-dlp`.
  const assets = (['x64', 'arm64', 'riscv64'] as const).map((arch) => selectAssetName({ platform: 'linux', arch }))
  expect(assets).toEqual(['yt-dlp_linux', 'yt-dlp_linux_aarch64', 'yt-dlp'])
})
