import { once } from 'node:events'
import { readdir, readFile, stat } from 'node:fs/promises'
import { type AddressInfo, createServer, type Socket } from 'node:net'
import { dirname, join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { configStore } from '@main/core/config-store'
import { pathExists } from '@main/core/files'
import { pathAccess } from '@main/core/path-access'
import { I18nKey } from '@shared/i18n/keys'
import { expect, onTestFinished, test, vi } from 'vitest'
import { appendYtDlpProxyArgs, sweepProxyFiles } from '../link/downloader/options'
import { linkTranscriptionAction } from '../link/link-transcription.action'
import { shouldBypass } from './bypass'
import { CredentialService } from './credential.service'
import { linkConfigService } from './link-config.service'
import { proxyRoutingService } from './proxy-routing.service'

vi.mock('@platform', () => import('@platform/testing'))

const PAGE = 'HTTP/1.1 200 OK\r\ncontent-length: 7\r\nconnection: close\r\n\r\nproxied'
const login = { enabled: true, host: '127.0.0.1', username: 'ann', password: 'p:ss w@rd' }

/** A proxy that plays its side of the handshake, then the site's, and keeps all that it heard. */
async function startProxy(handshake: (string | number[])[]) {
  const proxy = { port: 0, heard: '' }
  const server = createServer((socket: Socket) => {
    const replies = [...handshake]
    socket.on('data', (data) => {
      proxy.heard += data.toString('latin1')
      const reply = data.includes('GET ') ? PAGE : (replies.shift() ?? '')
      socket.write(typeof reply === 'string' ? reply : Buffer.from(reply))
    })
  }).listen(0, '127.0.0.1')
  onTestFinished(() => void server.close())
  await once(server, 'listening')
  proxy.port = (server.address() as AddressInfo).port
  return proxy
}

test.each([
  ['http://localhost:80', true],
  ['http://172.31.0.5', true],
  ['http://[fd00::1]/', true],
  ['http://printer.local', true],
  ['http://172.32.0.5', false],
  ['https://fd.example', false],
])('%s is reached directly: %s', (url, isDirect) => expect(shouldBypass(url)).toBe(isDirect))

test.each([
  ['http', ['HTTP/1.1 200 OK\r\n\r\n'], btoa('ann:p:ss w@rd')],
  [
    'socks5',
    [
      [5, 2],
      [1, 0],
      [5, 0, 0, 1, 0, 0, 0, 0, 0, 0],
    ],
    'p:ss w@rd',
  ],
] as const)('a request goes through a %s proxy with the saved password', async (protocol, handshake, proof) => {
  const proxy = await startProxy(handshake.map((reply) => (typeof reply === 'string' ? reply : [...reply])))
  await linkConfigService.updateDownloadConfig({ proxy: { ...login, protocol } })
  await linkConfigService.updateDownloadConfig({ proxy: { port: proxy.port } })
  expect(await (await proxyRoutingService.fetch('http://site.test/')).text()).toBe('proxied')
  expect(proxy.heard).toContain(proof)
})

test('a proxy that cannot be used fails the request', async () => {
  proxyRoutingService.updateConfig({ enabled: true })
  await expect(proxyRoutingService.fetch('http://site.test/')).rejects.toMatchObject({
    cause: { message: expect.stringContaining('host and port') },
  })
})

test('the password is shown on request only, and an empty one removes it', async () => {
  await linkTranscriptionAction.updateDownloadConfig({ proxy: login })
  const visible =
    JSON.stringify(linkTranscriptionAction.getDownloadConfig()) + (await readFile(configStore.init().path))
  expect(visible).not.toContain(login.password)
  expect(await linkTranscriptionAction.revealProxyPassword()).toEqual({ type: 'success', value: login.password })
  await linkTranscriptionAction.updateDownloadConfig({ proxy: { password: '' } })
  expect(linkTranscriptionAction.getProxyCredentialState().hasSavedPassword).toBe(false)
  expect(configStore.getValue('credentials')).toBeUndefined()
})

test('a download folder that nobody chose is refused, and the proxy holds all the same', async () => {
  const proxy = { enabled: true, protocol: 'http', host: 'proxy.test', port: 8080, username: '' } as const
  const updating = linkTranscriptionAction.updateDownloadConfig({ downloadPath: '/etc', proxy })
  await expect(updating).rejects.toThrow(I18nKey.error.pathNotAllowed)
  expect(linkTranscriptionAction.getDownloadConfig().downloadPath).toBe(CONFIG.dirs.audioLocation)
  expect(proxyRoutingService.shouldProxy('https://example.com')).toBe(true)
})

test('credentials that cannot be read are kept aside, not overwritten', async () => {
  configStore.setValue('credentials', '{"torn')
  await new CredentialService().set('key', 'value')
  const copy = (await readdir(CONFIG.dirs.appDir)).find((name) => name.startsWith('credentials.unreadable'))
  expect(JSON.parse(await readFile(join(CONFIG.dirs.appDir, copy!), 'utf8'))).toBe('{"torn')
  expect(await new CredentialService().get('key')).toBe('value')
})

test("the downloader's proxy file is private, and swept once its owner has died", async () => {
  const args: string[] = []
  await appendYtDlpProxyArgs(args, { ...login, port: 8, protocol: 'http' }, 'TEST')
  const file = args[1]!
  expect(await readFile(file, 'utf8')).toBe('--proxy\n"http://ann:p%3Ass%20w%40rd@127.0.0.1:8"\n')
  expect((await stat(file)).mode & 0o077).toBe(0)
  // Where others may write, a planted link would turn the sweeping against the user's files.
  expect(dirname(dirname(file))).toBe(CONFIG.dirs.appDir)
  expect(pathAccess.canRead(file)).toBe(false)
  await sweepProxyFiles()
  expect(await pathExists(file)).toBe(true)

  // Only this owner: other tests have downloaders at work.
  const kill = vi.spyOn(process, 'kill').mockImplementation((pid) => {
    if (pid !== process.pid) return true
    throw Object.assign(new Error('gone'), { code: 'ESRCH' })
  })
  await sweepProxyFiles()
  kill.mockRestore()
  expect(await pathExists(file)).toBe(false)
})

test('a proxy that is switched on counts once it has an address', async () => {
  await linkConfigService.updateDownloadConfig({ proxy: { enabled: true, host: '', port: 8080 } })
  expect(proxyRoutingService.shouldProxy('http://site.test/')).toBe(false)
  await linkConfigService.updateDownloadConfig({ proxy: { host: 'proxy.lan' } })
  expect(proxyRoutingService.shouldProxy('http://site.test/')).toBe(true)
})
