import { readdir } from 'node:fs/promises'
import { linkConfigService } from '@main/network/link-config.service'
import { DownloadProgressType, type LinkTask } from '@shared/link/task'
import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { broadcast } from '../../../tests/support/broadcast'
import { addLinks, installLinkEngine, startDownload, wordsOf } from '../../../tests/support/link-engine'
import { MediaSite } from '../../../tests/support/media-site'
import { LinkTranscriptionAction, linkTranscriptionAction as links } from '../link-transcription.action'

vi.mock('@platform', () => import('@platform/testing'))

let site: MediaSite
let downloads: string

beforeAll(async () => {
  site = await MediaSite.start()
  downloads = await installLinkEngine()
  await linkConfigService.updateDownloadConfig({ maxRetryAttempts: 0, concurrentDownloads: 1 })
})
afterAll(() => site.stop())

const { Recording, Reconnecting } = DownloadProgressType
const shows = (task: LinkTask, progressType: DownloadProgressType) =>
  expect.poll(() => task.downloadProgress).toMatchObject({ progressType })
/** Until something has come that was not there before. */
async function recordsMore(task: LinkTask): Promise<void> {
  const before = task.downloadProgress?.downloadedBytes ?? 0
  await expect.poll(() => task.downloadProgress?.downloadedBytes).toBeGreaterThan(before)
}

test('a broadcast is recorded until it is stopped, whole also after its site was away for a moment', async () => {
  const live = await broadcast(site, 'live')
  const [task, talk] = await addLinks(live.url, site.url('speech.mp3'))
  void startDownload(task!, ({ hasVideo }) => hasVideo)
  await shows(task!, Recording)
  // Nobody waits for its end.
  await startDownload(talk!)
  await wordsOf(talk!)
  site.isAway = true
  await shows(task!, Reconnecting)
  site.isAway = false
  await shows(task!, Recording)
  await recordsMore(task!)
  await links.cancelCurrentOperation(task!.id)
  expect((await wordsOf(task!)).length).toBeGreaterThan(0)
  expect(await live.isWholeIn(task!.downloadedFilePath!)).toBe(true)
  expect(await readdir(downloads)).toHaveLength(2)
})

test('what was recorded outlives the application, which goes on with it, and is heard once the broadcast is over', async () => {
  const live = await broadcast(site, 'talk')
  const [task] = await addLinks(live.url)
  void startDownload(task!, ({ hasVideo }) => hasVideo)
  await shows(task!, Recording)
  await recordsMore(task!)
  await links.stopAll()
  expect(task!.status).toBe(Status.Downloading)

  const restarted = new LinkTranscriptionAction()
  expect(await restarted.markInterruptedTasksAsError()).toMatchObject({ resumed: 1 })
  const resumed = (await restarted.getTask(task!.id))!
  await shows(resumed, Recording)
  await recordsMore(resumed)
  // ffmpeg ends its list when it ends.
  await live.end()
  expect((await wordsOf(resumed)).length).toBeGreaterThan(0)
  expect(await live.isWholeIn(resumed.downloadedFilePath!)).toBe(true)
})
