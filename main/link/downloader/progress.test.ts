/*
 * Checks the two halves of a progress bar: reading a percentage, sizes and times from the
 * downloader's lines, and fitting the picture's and the sound's own percentages into one whole.
 * The reading cases cover both the templated and the classic line. The merging cases feed
 * percentages in directly, so a failure there does not come from the reading.
 */
import { DownloadProgressType, type LinkMediaFormat } from '@shared/link/task'
import { expect, test } from 'vitest'
import { adjustMergeProgress, parseDownloadProgress } from './progress'

const MB = 2 ** 20

// Each row lists only the fields its rule is about, as toMatchObject ignores the rest. In the
// second row 250 of 1000.5 bytes gives 24.99, rounded to 25.
test.each([
  [
    'uses the percentage when given',
    'QM_PROGRESS| 45.3%|1048576|2097152|NA|750.5|2\n',
    { percentage: 45, downloadedBytes: MB, totalBytes: 2 * MB, speed: 750.5, estimatedTime: 2 },
  ],
  [
    'falls back to the estimated size',
    'QM_PROGRESS|Unknown %|250|NA|1000.5|None|NA\n',
    { percentage: 25, totalBytes: 1000.5, speed: undefined, estimatedTime: undefined },
  ],
  ['reads the older five fields', 'QM_PROGRESS|500|1000|NA|100|5\n', { percentage: 50, speed: 100, estimatedTime: 5 }],
  ['takes the newest line', 'QM_PROGRESS|1%|1|9|9|9|9\r\nQM_PROGRESS|2%|1|9|9|9|9\n', { percentage: 2 }],
  [
    'reads the usual line',
    '[download]  50.0% of ~ 10.00MiB at    1.00MiB/s ETA 01:05\n',
    { percentage: 50, downloadedBytes: 5 * MB, totalBytes: 10 * MB, speed: MB, estimatedTime: 65 },
  ],
  [
    'knows that nothing is left',
    '[download] 100% of   10.00KB in 00:00:03 at 3.10MiB/s\n',
    { percentage: 100, totalBytes: 10_240, estimatedTime: 0 },
  ],
  [
    'leaves open what is unknown',
    '[download]  12.5% of 80.00MiB at Unknown B/s ETA Unknown\n',
    { percentage: 13, downloadedBytes: 10 * MB, speed: undefined, estimatedTime: undefined },
  ],
])('%s', (_rule, lines, progress) => expect(parseDownloadProgress(lines, Date.now())).toMatchObject(progress))

test('other messages hold no progress', () => {
  // A percent sign is not enough: the classic pattern wants "[download]" right before the number.
  expect(parseDownloadProgress('[info] Downloading 1 format(s), 50%\n', 0)).toBeUndefined()
})

// With sizes 80 and 20, sound at 50 % gives (100 * 80 + 50 * 20) / 100 = 90, and finished sound is
// held at 95 to leave room for the joining.
test.each([
  ['video', 50, [80, 20], 40],
  ['audio', 50, [80, 20], 90],
  ['audio', 100, [80, 20], 95],
  ['video', 100, [], 45],
  ['audio', 1, [], 50],
  ['audio', 100, [], 95],
])('the %s at %i %% with the sizes %j stands at %i %% of the whole', (stream, percentage, sizes, whole) => {
  // An empty list leaves both sizes undefined, which leads to the split in halves.
  const [video, audio] = [0, 1].map((index) => ({ filesize: sizes[index] }) as LinkMediaFormat)
  const type = stream === 'video' ? DownloadProgressType.VideoDownload : DownloadProgressType.AudioDownload
  const progress = { percentage, downloadedBytes: 1, elapsedTime: 1 }
  expect(adjustMergeProgress(progress, { type, video: video!, audio: audio! }).percentage).toBe(whole)
})
