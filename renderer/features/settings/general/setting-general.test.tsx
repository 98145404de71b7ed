import { changeAppLanguage } from '@renderer/services/i18n/i18n'
import { useConfigStore } from '@renderer/store/config.store'
import { useDownloadConfigStore } from '@renderer/store/download-settings.store'
import { useSpeakerDiarizationTaskStore } from '@renderer/store/speaker-diarization.store'
import { useTaskStore } from '@renderer/store/tasks.store'
import { useWindowsStore } from '@renderer/store/windows.store'
import { refuse } from '@renderer/testing/answers'
import { type BridgeDouble, installBridge } from '@renderer/testing/bridge'
import { press, show } from '@renderer/testing/screen'
import { sendError, sendSuccess } from '@renderer/utils/notification'
import type { DownloadConfigUpdate } from '@shared/types/download-config'
import { act, fireEvent, renderHook, screen } from '@testing-library/react'
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { SettingGeneral } from './setting-general'
import { useLanguageOptions } from './use-language-options'

vi.mock('@renderer/utils/notification')

let bridge: BridgeDouble
const answer = (answers: BridgeDouble['answers']) => Object.assign(bridge.answers, answers)
const notices = () => [sendSuccess, sendError].flatMap((send) => vi.mocked(send).mock.calls.map(([text]) => text))

beforeEach(() => {
  vi.clearAllMocks()
  bridge = installBridge()
  useTaskStore.setState(useTaskStore.getInitialState())
  useWindowsStore.setState(useWindowsStore.getInitialState())
  useSpeakerDiarizationTaskStore.getState().actions.reset()
  useDownloadConfigStore.setState(useDownloadConfigStore.getInitialState())
  useConfigStore.setState({ cacheLocation: '/cache' })
})

test.each([
  ['fr', 'Anglais Chinois Français Espagnol Russe Allemand Japonais Coréen'],
  ['ru', 'Английский Китайский Французский Испанский Русский Немецкий Японский Корейский'],
  ['ja', '英語 中国語 フランス語 スペイン語 ロシア語 ドイツ語 日本語 韓国語'],
])('the languages are named in the one that is shown: %s', async (language, names) => {
  await changeAppLanguage(language)
  const { result, unmount } = renderHook(useLanguageOptions)
  onTestFinished(async () => void (await changeAppLanguage('en')))
  expect(result.current.languageOptions.map(({ label }) => label).join(' ')).toBe(names)
  unmount()
})

test('a tray switch that the main process refuses stays off, and says so', async () => {
  await show(<SettingGeneral />)
  await press(/tray/, 'switch')
  expect(screen.getByRole('switch', { name: /tray/, checked: false })).toBeTruthy()
  expect(notices()).toEqual(['error.pleaseTryAgain'])
})

test('where the desktop has no tray, the switch says so', async () => {
  answer({ 'feature.setTrayEnabled': () => {}, 'feature.isTrayShown': () => false })
  await show(<SettingGeneral />)
  await press(/tray/, 'switch')
  expect(await screen.findByText(/shows no tray icons/)).toBeTruthy()
})

describe('the cache folder', () => {
  test.each([
    ['a waiting file', () => useTaskStore.setState({ waitingTasks: [{} as never] })],
    ['an open live dialog', () => useWindowsStore.setState({ realtimeAppModal: true })],
    [
      'a speaker task',
      () => useSpeakerDiarizationTaskStore.getState().actions.enqueueTask({ runHistoryId: 1, mediaId: 1 }),
    ],
  ])('%s blocks changing and clearing', async (_, begin) => {
    begin()
    await show(<SettingGeneral />)
    for (const button of ['Change cache folder', 'Clear cache']) {
      await press(button)
      expect(screen.getByRole('alertdialog').textContent).toContain('while tasks are running')
      await press('Confirm')
    }
    expect([...bridge.callsTo('file.selectFiles'), ...bridge.callsTo('cache.clearCacheDirectory')]).toEqual([])
  })

  test.each([
    ['no choice', [], true, '/cache', []],
    ['an unusable folder', ['/new'], false, '/cache', ['settings.general.cacheDirectoryInvalid']],
    ['a good folder', ['/new'], true, '/new', ['settings.general.modifyCacheLocationSuccess']],
  ])('changing it: %s', async (_, chosen, valid, folder, said) => {
    answer({
      'file.selectFiles': () => chosen,
      'cache.validateDirectory': () => ({ valid }),
      'cache.ensureCacheDirectory': () => {},
    })
    await show(<SettingGeneral />)
    await press('Change cache folder')
    await press('Confirm')
    expect([useConfigStore.getState().cacheLocation, notices()]).toEqual([folder, said])
  })

  test.each([
    ['error.pathNotAllowed', /cleared\. Quillmere has no access/],
    ['a.wav: busy', /cleared\. a\.wav: busy$/],
  ])('a clearing that fails gives its reason in words: %s', async (error, said) => {
    answer({ 'cache.clearCacheDirectory': () => ({ success: false, error }) })
    await show(<SettingGeneral />)
    await press('Clear cache')
    await press('Clear cache')
    expect(notices()).toEqual([expect.stringMatching(said)])
  })
})

describe('the proxy', () => {
  let savedPassword: string
  const field = (label: string) => screen.getByLabelText<HTMLInputElement>(label)
  const type = (label: string, value: string) => fireEvent.change(field(label), { target: { value } })
  const leave = (label: string) => act(async () => fireEvent.blur(field(label)))
  const commits = () =>
    bridge.callsTo('linkTranscription.updateDownloadConfig').map(([update]) => (update as DownloadConfigUpdate).proxy)

  async function switchOn() {
    savedPassword = 'old'
    answer({
      'linkTranscription.updateDownloadConfig': ({ proxy }: DownloadConfigUpdate) => {
        savedPassword = proxy?.password ?? savedPassword
      },
      'linkTranscription.revealProxyPassword': () => ({ type: 'success', value: savedPassword }),
      'linkTranscription.getProxyCredentialState': () => ({
        hasSavedPassword: savedPassword !== '',
        storage: { persistence: 'memory' },
      }),
    })
    const view = await show(<SettingGeneral />)
    await press('Use a proxy', 'switch')
    return view
  }

  test('only changes are sent, the last as the panel goes, and none touches the saved password', async () => {
    const { unmount } = await switchOn()
    expect(field('Password').placeholder).toBe('Kept until you quit')
    expect(screen.getByRole<HTMLButtonElement>('button', { name: 'Test connection' }).disabled).toBe(true)
    await leave('Host')
    type('Password', 'x')
    type('Password', '')
    await leave('Password')
    type('Host', 'proxy.lan')
    unmount()
    expect(commits()).toMatchObject([{ enabled: true, port: 8080, host: '' }, { host: 'proxy.lan' }])
    expect(savedPassword).toBe('old')
  })

  test.each([
    [' proxy.lan ', { protocol: 'http', host: 'proxy.lan', port: 8080 }],
    ['socks5://proxy.lan:1080/', { protocol: 'socks5', host: 'proxy.lan', port: 1080 }],
    [
      'http://ann:tr0ub%40dor@proxy.lan:3128',
      { host: 'proxy.lan', port: 3128, username: 'ann', password: 'tr0ub@dor' },
    ],
    ['http://ann@proxy.lan:3128', { protocol: 'http', host: 'proxy.lan', port: 3128, username: 'ann' }],
    ['socks5h://proxy.lan:9050', { protocol: 'socks5', host: 'proxy.lan', port: 9050 }],
    ['proxy.lan:3128:ann:two w@rds', { host: 'proxy.lan', port: 3128, username: 'ann', password: 'two w@rds' }],
    [
      'http://ann@mail.lan:secret@proxy.lan:3128',
      { host: 'proxy.lan', port: 3128, username: 'ann@mail.lan', password: 'secret' },
    ],
    ['fd00::1', { protocol: 'http', host: 'fd00::1', port: 8080 }],
    ['fd00:1:2:3:4:5:6:7', { protocol: 'http', host: 'fd00:1:2:3:4:5:6:7', port: 8080 }],
    [
      'http://ann:secret@[fd00::1]:3128/proxy',
      { protocol: 'http', host: '[fd00::1]', port: 3128, username: 'ann', password: 'secret' },
    ],
  ])('"%s" is understood as the host', async (pasted, understood) => {
    await switchOn()
    type('Host', pasted)
    await leave('Host')
    expect(commits().at(-1)).toMatchObject(understood)
  })

  test('a new password stays in its field without wiping the next one, and an emptied one is removed', async () => {
    await switchOn()
    type('Password', 'new')
    fireEvent.blur(field('Password'))
    await act(async () => type('User name', 'ann'))
    expect([savedPassword, field('Password').value, field('User name').value]).toEqual(['new', 'new', 'ann'])
    await press('Show')
    expect(bridge.callsTo('linkTranscription.revealProxyPassword')).toHaveLength(1)
    type('Password', '')
    await leave('Password')
    expect([savedPassword, field('Password').type]).toEqual(['', 'password'])
    expect(screen.queryByRole('button', { name: /Show|Hide/ })).toBeNull()
  })

  test('a password that cannot be read and a test that cannot be made are told in words', async () => {
    await switchOn()
    const message = 'linkTranscription.errorMessages.configError'
    answer({
      'linkTranscription.revealProxyPassword': () => ({ type: 'error', message }),
      'download.testProxyConnection': refuse('gone'),
    })
    await press('Show')
    expect(screen.getByRole('status').textContent).toContain('could not be read')
    expect(field('Password').type).toBe('password')
    type('Host', 'proxy.lan')
    await press('Test connection')
    expect(bridge.callsTo('download.testProxyConnection')).toMatchObject([[{ host: 'proxy.lan' }]])
    expect(screen.getByRole('status').textContent).toBe('Not connected: Failed to test proxy connection')
  })
})
