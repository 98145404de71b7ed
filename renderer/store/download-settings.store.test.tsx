/*
 * Runs the download settings store against a fake main process to check what is sent, what the
 * window keeps and what reaches localStorage. `start` plays one launch: it resets the store,
 * plants a saved record, installs the bridge and runs `init`. The tests then look at the list of
 * accepted updates, the store's state and the saved text. Because `init` itself sends an update,
 * the first accepted entry belongs to the launch.
 */
import { initConfig } from '@renderer/config/config'
import { installBridge } from '@renderer/testing/bridge'
import { sendError } from '@renderer/utils/notification'
import { type DownloadConfigUpdate, defaultDownloadConfig } from '@shared/types/download-config'
import { expect, test, vi } from 'vitest'
import { useDownloadConfigStore as store } from './download-settings.store'

vi.mock('@renderer/utils/notification')

const KEY = 'download-config-storage'
/**
 * Has no `password` key on purpose: leaving it out means keep the saved one, while an empty string
 * means remove it.
 */
const proxy = { enabled: true, host: 'proxy.example', port: 3128, protocol: 'http', username: 'me' } as const
const { actions } = store.getState()

/** A window that starts with this record saved, before a main process that holds `inForce`. */
async function start(saved: object, inForce: object = {}) {
  // Must come before the record is planted, since `persist` writes to localStorage on each
  // `setState` and would overwrite it.
  store.setState(store.getInitialState())
  localStorage.setItem(KEY, JSON.stringify({ state: saved, version: 0 }))
  await store.persist.rehydrate()
  const accepted: DownloadConfigUpdate[] = []
  const bridge = installBridge({
    'linkTranscription.getDownloadConfig': () => ({ ...defaultDownloadConfig('/audio'), ...inForce }),
    'linkTranscription.updateDownloadConfig': (update: DownloadConfigUpdate) => {
      // Thrown before the push, so `accepted` holds just the updates that went through.
      if (update.downloadPath === '/refused') throw new Error('error.pathNotAllowed')
      accepted.push(update)
    },
  })
  // Comes before `init`, which reads the audio folder and the moved paths from `CONFIG`.
  await initConfig()
  await actions.init()
  return { accepted, bridge }
}

test('saved settings survive a launch, completed where damaged, and leave the saved password alone', async () => {
  // Damaged in two ways: a null number, which must come back as the default, and a browser session
  // that lacks its browser and profile.
  const saved = { proxy, timeoutSeconds: 90, concurrentRecognitions: null, browserSession: { mode: 'always' } }
  const { accepted } = await start(saved)
  const browserSession = { mode: 'always', browser: 'chrome', profile: '' }
  // The strict comparison also fails on a `password` key that is present but empty or undefined.
  expect(accepted).toStrictEqual([{ ...defaultDownloadConfig('/audio'), proxy, timeoutSeconds: 90, browserSession }])
})

test('what was set in this run of the application prevails', async () => {
  // The main process already holds another user agent and a proxy, so those win. It still has the
  // default timeout, so the saved 90 stays.
  await start({ timeoutSeconds: 90, userAgent: 'old', downloadPath: '/mine' }, { userAgent: 'new', proxy })
  expect(store.getState()).toMatchObject({ timeoutSeconds: 90, userAgent: 'new', downloadPath: '/mine', proxy })
})

test('a refused download folder does not keep the other settings from the main process', async () => {
  const { accepted } = await start({ proxy, downloadPath: '/refused' })
  // One entry, though two updates were sent: the first was refused for its folder, the second
  // repeats the rest with the folder in force.
  expect(accepted).toMatchObject([{ proxy, downloadPath: '/audio' }])
  expect(store.getState().downloadPath).toBe('/audio')
})

test('the proxy password is sent and revealed, but never saved in the page', async () => {
  const { accepted, bridge } = await start({})
  await actions.setProxyConfig({ ...proxy, password: 'hunter2' })
  await actions.setProxyConfig(proxy)
  // Skips the update from `init`. The second call carries no password, and the saved-password flag
  // checked next stays true.
  expect(accepted.slice(1)).toStrictEqual([{ proxy: { ...proxy, password: 'hunter2' } }, { proxy }])
  expect(store.getState()).toMatchObject({ hasSavedProxyPassword: true, proxy: { password: '' } })

  bridge.answers['linkTranscription.revealProxyPassword'] = () => ({ type: 'success', value: 'hunter2' })
  expect(await actions.revealProxyPassword()).toBe('hunter2')
  expect(localStorage.getItem(KEY)).toContain('proxy.example')
  expect(localStorage.getItem(KEY)).not.toMatch(/hunter2|hasSaved/)

  await actions.resetToDefaults()
  expect(accepted.at(-1)).toMatchObject({ downloadPath: '/audio', proxy: { host: '', password: '' } })
  expect(store.getState().hasSavedProxyPassword).toBe(false)
})

test('without the main process a value is kept but said not to be in force, and the proxy test fails in words', async () => {
  const { bridge } = await start({})
  // With no answers left, the calls to the main process fail from here on.
  bridge.answers = {}
  await actions.setConcurrentDownloads(5)
  expect(localStorage.getItem(KEY)).toContain('"concurrentDownloads":5')
  expect(sendError).toHaveBeenCalledOnce()
  expect(await actions.testProxyConnection()).toMatchObject({ success: false, error: expect.any(String) })
})
