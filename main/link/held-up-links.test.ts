/*
 * Checks how a failed link comes to wait for something and how it goes on again. The tests call
 * addWaitsFor directly to see whether an error comes back unchanged or with a reason to wait, and
 * HeldUpLinks.look to see which tasks are let go. Sites are played by local servers, models and
 * downloads by real files, and a hanging disk by a promise that stays open until the test settles
 * it.
 */
import { mkdirSync, mkdtempSync, rmSync, utimesSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { lookInTurn } from '@main/core/disk-turns'
import { modelPathOf } from '@main/engines/shortage'
import { linkConfigService } from '@main/network/link-config.service'
import { defaultWhisperParams } from '@shared/constants/transcribe/whisper-params'
import { I18nKey } from '@shared/i18n/keys'
import type { LinkTask } from '@shared/link/task'
import { createTaskError, LinkTranscriptionErrorType as Type } from '@shared/link/task-error'
import { LinkTranscriptionTaskStatus as Status, WaitsFor } from '@shared/types/record-status'
import { expect, onTestFinished, test, vi } from 'vitest'
import { answerWith, serve } from '../../tests/support/file-server'
import { addWaitsFor, HeldUpLinks } from './held-up-links'
import { isRadio } from './site-probes'

vi.mock('@platform', () => import('@platform/testing'))

/**
 * The stage is neither transcription nor download, so addWaitsFor passes over its questions about
 * files and folders and comes to ask the site itself.
 */
const failure = createTaskError({
  type: Type.NetworkError,
  stage: 'recognition',
  details: 'Connection reset by peer',
})
const find = (url: string) => addWaitsFor(failure, { url } as LinkTask, new AbortController().signal)

test('whoever answers is there, also with a certificate or headers that only our own request minds', async () => {
  // Node's fetch takes 16 KiB of headers by default, so 20,000 characters make the request fail
  // although the server has answered.
  const { url } = await serve(answerWith(200, '', { 'x-policy': 'x'.repeat(20_000) }))
  // The server speaks plain HTTP, so the https address fails in the handshake. toBe asks for the
  // very same error object, which means that no reason to wait was added.
  for (const site of [url, url.replace('http', 'https')]) expect(await find(site)).toBe(failure)
  // As the proxy of a company shows one, which the system knows and the downloader with it.
  const cause = Object.assign(new Error('self-signed certificate'), { code: 'DEPTH_ZERO_SELF_SIGNED_CERT' })
  vi.spyOn(globalThis, 'fetch').mockRejectedValueOnce(new TypeError('fetch failed', { cause }))
  expect(await find(url)).toBe(failure)

  const { siteUnreachable } = I18nKey.linkTranscription.errorMessages
  // Nothing is expected to listen on port 2, and names under .invalid never resolve, so here
  // nobody answers at all.
  for (const site of ['http://127.0.0.1:2', 'http://nobody.invalid'])
    expect(await find(site)).toMatchObject({ message: siteUnreachable })
})

test('a radio station is known by what it says of itself, and a file without a length is none', async () => {
  // The response is never ended, as with a broadcast, so the answer has to come from the headers
  // and not from a finished body.
  const playing = (headers: Record<string, string>) =>
    serve((_request, response) => void response.writeHead(200, headers).write('sound'))
  const isKnown = async (headers: Record<string, string>) => isRadio((await playing(headers)).url)
  expect(await isKnown({ 'icy-name': 'News' })).toBe(true)
  expect(await isKnown({ 'icy-name': 'News', 'content-length': '90' })).toBe(false)
  expect(await isKnown({})).toBe(false)
})

test('a link whose model is there and damaged is tried again once there is another one', async () => {
  const error = createTaskError({ type: Type.Unknown, stage: 'transcription', waitsFor: WaitsFor.Model })
  const task = { id: 'a', status: Status.Error, error } as LinkTask
  const goOn = vi.fn()
  const links = new HeldUpLinks(goOn)
  const model = modelPathOf(defaultWhisperParams)
  mkdirSync(dirname(model), { recursive: true })
  writeFileSync(model, 'damaged')
  // waitFor notes the shortage, so the damaged file has to lie there before it; otherwise there is
  // nothing from which the later file could differ.
  links.waitFor(task)
  await links.look()
  // look calls goOn even when no task is free, hence the empty list. The task stays in the set for
  // the next look.
  expect(goOn).toHaveBeenLastCalledWith([])
  writeFileSync(model, 'whole')
  // Both writes may fall into the same tick of the file system's clock, so the second is dated one
  // second ahead.
  utimesSync(model, new Date(), new Date(Date.now() + 1000))
  await links.look()
  expect(goOn).toHaveBeenLastCalledWith([task])
})

test('links wait for a disk that hangs without asking it again, and go on once it answers', async () => {
  const downloadPath = mkdtempSync('/dev/shm/qm-links-')
  const downloadedFilePath = join(downloadPath, 'talk.mp3')
  writeFileSync(downloadedFilePath, 'sound')
  // The spy still calls through while its argument is being built, so all settings but the folder
  // are the real ones.
  vi.spyOn(linkConfigService, 'getDownloadConfig').mockReturnValue({
    ...linkConfigService.getDownloadConfig(),
    downloadPath,
  })
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => {
    vi.useRealTimers()
    vi.restoreAllMocks()
    rmSync(downloadPath, { recursive: true })
  })
  let answer = () => {}
  // The disk hangs for as long as this promise is open. Its executor hands out resolve, so answer
  // does nothing until the look has begun.
  const hanging = lookInTurn(downloadPath, () => new Promise<void>((resolve) => (answer = resolve)))
  const task = { downloadedFilePath } as LinkTask
  const failures = (['transcription', 'download'] as const).map((stage) =>
    createTaskError({ type: Type.Unknown, stage }),
  )
  const findAll = () => Promise.all(failures.map((error) => addWaitsFor(error, task, new AbortController().signal)))
  // Not awaited yet: the time limits inside run on the faked clock, which moves only with the next
  // line.
  const found = findAll()
  await vi.advanceTimersByTimeAsync(60_000)
  expect((await found).map(({ waitsFor }) => waitsFor)).toEqual([WaitsFor.File, WaitsFor.Folder])
  answer()
  await hanging
  // vi.waitFor moves the faked clock on between its attempts, so the question is repeated until
  // both errors come back without a reason to wait.
  await vi.waitFor(async () => expect(await findAll()).toEqual(failures))
})
