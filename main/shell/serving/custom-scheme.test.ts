/*
 * Calls the scheme's handler directly and checks byte ranges, conditional requests, long and
 * shrinking files, the redirect to the files route and the refusal of addresses that lead
 * elsewhere. The files are real ones, laid out once before the tests and shared by them. Media is
 * read from the cache folder, while "secret.mp3" lies at the root, where no address may reach it.
 */
import { randomBytes } from 'node:crypto'
import { mkdirSync, symlinkSync, truncateSync, writeFileSync } from 'node:fs'
import { dirname, join, win32 } from 'node:path'
import { CONFIG } from '@main/core/config'
import { configStore } from '@main/core/config-store'
import { beforeAll, expect, test } from 'vitest'
import { handleSchemeRequest, normalizeMediaRequestPath } from './custom-scheme'
import { pageRoutes } from './local-server'

const root = dirname(CONFIG.dirs.appDir)
const folder = CONFIG.dirs.cacheDir
const content = randomBytes(1000)
/**
 * Has characters with a meaning in addresses, a "%41" that must come out of the decoding
 * unchanged, and an extension in capitals that must still be known as audio.
 */
const NAME = '100% #1 ?话%41.MP3'

const ask = (address: string, options?: RequestInit) =>
  handleSchemeRequest(new Request(`quillmere://${address}`, options))
/**
 * Only the name is encoded, since the slashes of the folder have to stay separators.
 */
const media = (name: string, options?: RequestInit) => ask(`media${folder}/${encodeURIComponent(name)}`, options)
const bytesOf = async (answer: Response) => Buffer.from(await answer.arrayBuffer())

beforeAll(() => {
  // Two levels below the root, so that three steps up from its "renderer" folder lead exactly to
  // "secret.mp3".
  CONFIG.dirs.appPath = join(root, 'dist', 'build')
  for (const path of [folder, join(CONFIG.dirs.appPath, 'renderer'), join(root, 'onnx')])
    mkdirSync(path, { recursive: true })
  writeFileSync(join(folder, NAME), content)
  writeFileSync(join(folder, 'empty.xyz'), '')
  writeFileSync(join(root, 'secret.mp3'), 'secret')
  writeFileSync(join(root, 'onnx', 'a&b.onnx'), 'weights')
  // The link lies inside the model folder but its target does not, so a check of the name alone
  // would let it pass.
  symlinkSync(join(root, 'secret.mp3'), join(root, 'onnx', 'link'))
  writeFileSync(join(CONFIG.dirs.appPath, 'renderer', 'logo.svg'), '<svg/>')
})

// The file has 1000 bytes, so its last index is 999. An end beyond that is cut back, and a range
// without a start counts from the end: "-100" begins at 900, and "-5000" takes the whole file.
test.each([
  ['bytes=0-', 0, 999],
  ['bytes=500-2000', 500, 999],
  ['bytes=7-7', 7, 7],
  ['bytes=-100', 900, 999],
  ['bytes=-5000', 0, 999],
])('%s gives the bytes %i to %i', async (range, start, end) => {
  const answer = await media(NAME, { headers: { range } })
  expect(answer.status).toBe(206)
  expect(Object.fromEntries(answer.headers)).toMatchObject({
    'content-range': `bytes ${start}-${end}/1000`,
    'content-length': String(end - start + 1),
    'content-type': 'audio/mpeg',
  })
  expect(await bytesOf(answer)).toEqual(content.subarray(start, end + 1))
})

// In turn: a start just past the last byte, an end before the start, a suffix of no bytes, no
// numbers, two ranges, and a unit other than bytes.
test.each(['bytes=1000-', 'bytes=5-3', 'bytes=-0', 'bytes=-', 'bytes=0-1,5-6', 'items=0-1'])(
  '%s cannot be met',
  async (range) => {
    const answer = await media(NAME, { headers: { range } })
    expect([answer.status, answer.headers.get('content-range')]).toEqual([416, 'bytes */1000'])
  },
)

test('empty files, HEAD and conditional requests', async () => {
  expect((await media('empty.xyz')).headers.get('content-length')).toBe('0')
  expect((await media('empty.xyz', { headers: { range: 'bytes=-1' } })).status).toBe(416)
  const head = await media(NAME, { method: 'HEAD', headers: { range: 'bytes=0-99' } })
  // HEAD gets the status and length of the range, but no body.
  expect([head.status, head.headers.get('content-length'), head.body]).toEqual([206, '100', null])
  expect((await media(NAME, { headers: { 'if-none-match': head.headers.get('etag')! } })).status).toBe(304)
  // The tag is not that of the file, so the range is ignored and the whole file comes.
  expect((await media(NAME, { headers: { range: 'bytes=5-9', 'if-range': '"older"' } })).status).toBe(200)
})

test('a long file arrives byte for byte, and one that shrinks meanwhile is no success', async () => {
  const long = randomBytes(2_500_000)
  writeFileSync(join(folder, 'long.wav'), long)
  const piece = await bytesOf(await media('long.wav', { headers: { range: 'bytes=10-' } }))
  expect(piece.equals(long.subarray(10))).toBe(true)
  expect((await bytesOf(await media('long.wav'))).equals(long)).toBe(true)
  // The answer is made while the file is whole. Cut to 5 bytes afterwards, its body has to fail
  // instead of ending early as if complete.
  const cut = await media('long.wav')
  truncateSync(join(folder, 'long.wav'), 5)
  await expect(bytesOf(cut)).rejects.toThrow('shorter')
})

test('a model file is handed on to the files route', async () => {
  // Has to come before the folder is set below.
  expect(await (await ask('onnx-model/a')).text()).toBe('<h1>model path not set</h1>')
  configStore.setValue('onnxModelPath', join(root, 'onnx'))
  const location = (await ask('onnx-model/a&b.onnx')).headers.get('location')!
  expect(await (await pageRoutes.request(location)).text()).toBe('weights')
})

// A place that may not be read gives 502 whether or not a file is there, as "secret.mp3" and
// "gone.mp3" at the root show. A 404 is for allowed places without a regular file, and for the
// bare "media/".
test.each([
  ['public/logo.svg', 200],
  ['public/gone.svg', 404],
  ['media/', 404],
  [`media${folder}`, 404],
  [`media${folder}/gone.mp3`, 404],
  ['web/gone.js', 404],
  [`media${root}/secret.mp3`, 502],
  [`media${root}/gone.mp3`, 502],
  [`media${folder}/..%2F..%2Fsecret.mp3`, 502],
  ['public/..%2F..%2F..%2Fsecret.mp3', 502],
  ['web/..%2Fmigrations%2Fmeta%2F_journal.json', 502],
  ['onnx-model/link', 502],
  ['other/x', 502],
])('address %# is answered as it deserves', async (address, status) => {
  // Set here too, so that these cases do not depend on the test before.
  configStore.setValue('onnxModelPath', join(root, 'onnx'))
  expect((await ask(address)).status, address).toBe(status)
})

test('a Windows drive loses the slash before it', () => {
  expect(normalizeMediaRequestPath('/C:/Users/me/a b.mp3', win32)).toBe('C:\\Users\\me\\a b.mp3')
})
