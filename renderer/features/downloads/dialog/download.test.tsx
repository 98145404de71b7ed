/*
 * Drives the header button and its dialog against a download center with a fake bridge. Each test
 * queues tasks, reports progress or ends them through the center, and then reads the table's rows
 * and the requests that reached the bridge. The request order matters throughout, because cancel
 * ids and retries are checked by their position in it.
 */
import { useDownloadConfigStore } from '@renderer/store/download-settings.store'
import { useWindowsStore } from '@renderer/store/windows.store'
import { DownloadResult } from '@shared/types/download'
import { fireEvent, render, screen, within } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { startDownloadCenter, taskOf } from '../testing'
import { expectedTagsOf } from '../translation-groups'
import { Download } from './download'

vi.mock('@renderer/utils/notification')

const { Failed, Cancel } = DownloadResult
let center: ReturnType<typeof startDownloadCenter>
let button: HTMLElement
/**
 * The first row is the table's header. In the empty state there is no table, so the result is an
 * empty list.
 */
const rows = () => screen.queryAllByRole('row').slice(1)
/**
 * Looks for the button within one row, as several rows may have one of the same name.
 */
const press = (name: string, row = 0) => fireEvent.click(within(rows()[row]!).getByRole('button', { name }))
/**
 * In the order in which the downloads were started, not queued.
 */
const cancelIds = () => center.requests().map(({ cancelId }) => cancelId)

// The center must be there before anything is queued. Seven slots let all files of a translation
// model run at once. The dialog's code is loaded on the first click, hence the wait for it.
beforeEach(async () => {
  center = startDownloadCenter()
  useDownloadConfigStore.setState({ concurrentDownloads: 7 })
  render(<Download />)
  button = screen.getByRole('button', { name: 'Downloads' })
  fireEvent.click(button)
  await screen.findByRole('dialog')
})

test('without downloads it leads to the model library', () => {
  fireEvent.click(screen.getByRole('button', { name: 'Browse models' }))
  expect(useWindowsStore.getState()).toMatchObject({ settingModal: true, settingTabType: 'Downloads' })
  expect(button.getAttribute('aria-expanded')).toBe('false')
})

test('shows what runs, cancels it, and offers a retry until it has succeeded', async () => {
  const separation = { name: 'settings.transcription.vocalSeparation', category: 'vocal-separation' } as const
  await center.queue(taskOf('Base-COREML'), taskOf('en-zipformer-onnx', { isZip: true }), taskOf('mdx', separation))
  center.report('Base-COREML', 20, { speed: 2_097_152, estimatedTime: 42 })
  center.report('en-zipformer-onnx', 50)
  await screen.findByText('2.00 MB/s - 42s')
  // The mean of 20 and 50. The third download is still at 0 and is left out, or the button would
  // show 23.
  expect(button.textContent).toBe('35')
  expect(rows().map((row) => row.textContent)).toEqual([
    expect.stringMatching(/^Base.*Downloading.*20%.*Cancel$/),
    expect.stringMatching(/^EnglishReal-timeDownloading-50%/),
    expect.stringMatching(/^Vocal SeparationVocal Separation/),
  ])

  // One file in processing is enough to replace the button's number with a spinner, which has no
  // text. Its row has no button any more, as there is no transfer left to cancel.
  center.report('mdx', 100)
  expect([button.textContent, rows()[2]?.textContent]).toEqual(['', expect.stringMatching(/Processing.*--$/)])
  await center.end('mdx')
  await center.end('en-zipformer-onnx')
  press('Cancel')
  // Three levels of lists: the calls, the arguments of a call, and the ids in its first argument.
  expect(center.bridge.callsTo('download.cancel')).toEqual([[[cancelIds()[0]]]])
  await center.end('Base-COREML', Cancel)
  expect(rows()[0]?.textContent).toMatch(/Cancelled-20%/)

  // The first three requests are the original downloads, so the retry makes the fourth.
  press('Retry')
  await expect.poll(() => center.requests()).toHaveLength(4)
  await center.end('Base-COREML')
  expect(rows()).toEqual([])
})

// Tiny and Base take both slots. When Tiny fails, its slot goes to the encoder, so the second Tiny
// has to wait and its failed attempt must not add a fourth row.
test('a retry that waits for a slot has one row, and cancelling a model cancels its encoder', async () => {
  useDownloadConfigStore.setState({ concurrentDownloads: 2 })
  await center.queue(taskOf('Tiny'), taskOf('Base'), taskOf('Base-COREML'))
  await center.end('Tiny', Failed)
  await center.queue(taskOf('Tiny'))
  expect(rows().map((row) => /Downloading|Waiting|Failed/.exec(row.textContent)?.[0])).toEqual([
    'Downloading',
    'Downloading',
    'Waiting',
  ])
  press('Cancel')
  // The requests are Tiny, Base and Base-COREML. Cancelling the first row, Base, therefore sends
  // the second and third id.
  expect(center.bridge.callsTo('download.cancel')).toEqual([[cancelIds().slice(1)]])
})

// While the files run, the percentage is weighted. Once the attempts have ended, the plain mean
// over all seven files counts: 40 and 60 make 100, and 100 / 7 rounds to 14.
test('the seven files of a translation model are one row, weighted by size', async () => {
  const tags = expectedTagsOf('Xenova/opus-mt-zh-en-q8')
  const [decoder, encoder, ...small] = tags as [string, string, ...string[]]
  await center.queue(...tags.map((tag) => taskOf(tag, { category: 'translation' })))
  for (const tag of small) await center.end(tag)
  center.report(decoder, 40)
  center.report(encoder, 60)
  await screen.findByText('53%')
  press('Cancel')
  expect(center.bridge.callsTo('download.cancel')).toEqual([[cancelIds()]])

  await center.end(decoder, Cancel)
  await center.end(encoder, Failed, { error: 'No route' })
  expect(rows().map((row) => row.textContent)).toEqual([
    expect.stringMatching(/q8Download failed.*No routeTranslationFailed-14%/),
  ])
  press('Retry')
  // Skips the seven original requests. Only the two files that did not succeed are asked for
  // again.
  await expect.poll(() => center.requests().slice(7)).toMatchObject([{ tag: decoder }, { tag: encoder }])
})
