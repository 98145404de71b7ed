/*
 * Runs model downloads against a local file server, a stubbed `fetch` and, in the last test, the
 * real network. The tests look at the outcome and also at what is left in the model folder, since
 * a failed download must not leave something that passes for a model. That folder is emptied
 * before each test, so its listing shows only what the test itself caused.
 */
import { randomBytes } from 'node:crypto'
import { chmod, mkdir, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { sha256OfFile } from '@main/core/files'
import { WHISPER_MODEL_FACTS } from '@shared/models/whisper-facts'
import { WhisperModelData } from '@shared/models/whisper-models'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { answerWith, sendFile, serve } from '../../../tests/support/file-server'
import { assembleFolder, downloadModel } from './download-model'

const folder = join(process.env.QM_APP_USER_DATA_DIR!, 'models')
const settings = { continueDownloads: true, maxRetryAttempts: 1 }
const tiny = { sources: [WhisperModelData.Tiny.url], finalPath: join(folder, 'tiny.bin'), settings }

beforeEach(async () => {
  await rm(folder, { recursive: true, force: true })
  await mkdir(folder)
})
afterEach(() => void vi.unstubAllGlobals())

test('several files become one folder, with one progress, and a second try fetches only what is missing', async () => {
  const [encoder, vocabulary] = [randomBytes(300_000), randomBytes(100_000)]
  // The answers are given in this order: the encoder arrives, the vocabulary fails with 503, and
  // the second try gets the vocabulary.
  const { url, requests } = await serve(sendFile(encoder), answerWith(503), sendFile(vocabulary))
  const files = [
    { url: `${url}/e`, name: 'encoder.onnx', sizeBytes: encoder.length },
    { url: `${url}/v`, name: 'tokenizer/vocab.json', sizeBytes: vocabulary.length },
  ]
  // Collects the progress of both tries, so the order checked below also spans the restart.
  const percentages: number[] = []
  const fetchModel = () =>
    assembleFolder(
      { folder: 'qwen3-asr', files },
      {
        sources: [],
        finalPath: join(folder, 'qwen3-asr.zip'),
        settings,
        onProgress: (one) => percentages.push(one.percentage),
      },
    )

  expect((await fetchModel()).result).toBe('DOWNLOAD_FAILED')
  expect(await readdir(folder)).not.toContain('qwen3-asr')
  // 300,000 of 400,000 bytes have arrived, which is 75 percent of the whole model rather than of
  // one file.
  expect(percentages.at(-1)).toBe(75)

  expect(await fetchModel()).toMatchObject({ result: 'DOWNLOAD_FINISHED', isUnpacked: true })
  // The encoder is asked for once only: the second try takes it from what the first one kept.
  expect(requests.map((request) => request.url)).toEqual(['/e', '/v', '/v'])
  expect(percentages).toEqual(percentages.toSorted((one, other) => one - other))
  expect(percentages.at(-1)).toBe(100)
  expect(await readdir(folder)).toEqual(['qwen3-asr'])
  expect(vocabulary.equals(await readFile(join(folder, 'qwen3-asr/tokenizer/vocab.json')))).toBe(true)
})

test('a download goes on in no folder that others have given its name', async () => {
  // Has the very name under which the download would keep its unfinished files.
  const diary = join(folder, 'qwen3-asr.zip.parts')
  await mkdir(diary)
  await writeFile(join(diary, 'secret.txt'), '')
  // Lets other users write to the model folder, so a folder found in it may be someone else's.
  await chmod(folder, 0o777)
  const files = [{ url: 'http://127.0.0.1:1/e', name: 'encoder.onnx' }]
  const transfer = { sources: [], finalPath: join(folder, 'qwen3-asr.zip'), settings: { continueDownloads: false } }
  // Nothing is expected to answer at the address above, but the refusal is about the path, not the
  // connection.
  await expect(assembleFolder({ folder: 'qwen3-asr', files }, transfer)).rejects.toThrow('pathNotAllowed')
  expect(await readdir(diary)).toEqual(['secret.txt'])
})

test('a model without a public source fails in plain words', async () => {
  const outcome = await downloadModel({ ...tiny, sources: [WhisperModelData.TinyChinese.url] })
  expect(outcome).toMatchObject({ result: 'DOWNLOAD_FAILED', details: 'This model has no public source' })
})

test("a whisper file is held to its publisher's digest", async () => {
  vi.stubGlobal('fetch', async () => new Response('not the model'))
  // The body arrives with status 200, so only the digest can give it away; the message names the
  // one that was expected.
  expect((await downloadModel(tiny)).details).toContain(WHISPER_MODEL_FACTS.Tiny.published!.sha256)
  expect(await readdir(folder)).toEqual([])
})

test('a checkpoint that makes no model leaves nothing behind', async () => {
  // The ready-made file is refused, which leads to the checkpoint route, where each address
  // answers with a `{}` that cannot be converted.
  vi.stubGlobal('fetch', async (url: URL) => new Response('{}', { status: url.href === tiny.sources[0] ? 403 : 200 }))
  expect((await downloadModel(tiny)).result).toBe('DOWNLOAD_FAILED')
  expect(await readdir(folder)).toEqual([])
})

test("where its repository is out of reach, Tiny is made from OpenAI's checkpoint, byte for byte", async (context) => {
  // Taken before the stub is set, as the stub would otherwise call itself.
  const realFetch = fetch
  vi.stubGlobal('fetch', (url: URL, options: RequestInit) =>
    url.href === tiny.sources[0] ? new Response('', { status: 403 }) : realFetch(url, options),
  )
  // Ends a minute before the test's own limit of 240 seconds, so a slow network leads to the skip
  // below and not to a failure.
  const signal = AbortSignal.timeout(180_000)
  const outcome = await downloadModel({ ...tiny, signal, settings: { ...settings, maxRetryAttempts: 3 } })
  // Only network trouble skips the test. After another failure the digest check below still has to
  // find the right file.
  if (signal.aborted || outcome.errorKey === 'source_unavailable' || outcome.errorKey === 'request_timeout')
    context.skip(`The model hub cannot be reached, or is too slow: ${outcome.details}`)
  expect(await sha256OfFile(tiny.finalPath)).toBe('be07e048e1e599ad46341c8d2a135645097a538221678b7acdd1b1919c6e1b21')
  expect(await readdir(folder)).toEqual(['tiny.bin'])
}, 240_000)
