/*
 * Fetches a list of files one after another into a single folder and reports them as one transfer.
 * Room is asked for first, then the folder is held and checked, and each file not yet there in the
 * right size goes through `download`. The loop and the progress callback share the count of
 * finished bytes, which works because the files go in turn. The first file that does not finish
 * ends the run with its own outcome.
 */
import { mkdir, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { usedBytes } from '@main/core/free-space'
import { hold } from '@main/core/open-folder'
import { removeFile } from '@main/core/remove'
import { I18nKey } from '@shared/i18n/keys'
import type { PublishedFile } from '@shared/models/publishers'
import { type DownloadProgress, DownloadResult } from '@shared/types/download'
import { download } from '../download/downloader'
import { FINISHED } from '../download/failures'
import { estimateSeconds } from '../download/progress-meter'
import { Room } from '../download/room'
import type { TransferContext, TransferResult } from '../download/types'
import { isModelFolder } from '../folder/model-entry'

/**
 * Downloads several files into `folder` as if they were one. Files that an earlier try finished are kept. Progress
 * stops at 99, since the caller has yet to make a model of them.
 */
export async function gatherFiles(
  { files, approximateBytes = 0 }: { files: PublishedFile[]; approximateBytes?: number },
  folder: string,
  context: TransferContext,
): Promise<TransferResult> {
  const startedAt = performance.now()
  const expectedBytes = approximateBytes || files.reduce((sum, file) => sum + (file.sizeBytes ?? 0), 0)
  let finishedBytes = 0

  const onProgress = ({ speed, ...file }: DownloadProgress) => {
    const downloadedBytes = finishedBytes + file.downloadedBytes
    // The total grows when a file proves larger than expected: with 100 bytes expected, 90
    // finished and a current file of 30, it becomes 120. The floor of 1 prevents a division by
    // zero.
    const totalBytes = Math.max(expectedBytes, finishedBytes + (file.totalBytes ?? file.downloadedBytes), 1)
    context.onProgress?.({
      percentage: Math.min(99, Math.round((downloadedBytes / totalBytes) * 100)),
      downloadedBytes,
      totalBytes,
      speed,
      elapsedTime: (performance.now() - startedAt) / 1000,
      estimatedTime: estimateSeconds(downloadedBytes, totalBytes, speed),
    })
  }

  await mkdir(folder, { recursive: true })
  // What an earlier try left in the folder is not asked for twice: 100 bytes expected with 60
  // present ask for 40.
  await Room.for(folder, expectedBytes - (await usedBytes(folder)))
  return hold(folder, async (gathered) => {
    if (!(await isModelFolder(gathered, folder))) throw new Error(I18nKey.error.pathNotAllowed)
    for (const { url, name, sizeBytes, sha256 } of files) {
      const finalPath = join(gathered.place, name)
      const kept = await stat(finalPath).catch(() => undefined)
      // Without a known size, presence alone keeps a file.
      if (!kept || (sizeBytes && kept.size !== sizeBytes)) {
        await removeFile(finalPath)
        const expected = { expectedSize: sizeBytes, expectedHash: sha256 }
        const outcome = await download({ ...context, ...expected, sources: [url], finalPath, onProgress })
        if (outcome.result !== DownloadResult.Finish) return outcome
      }
      finishedBytes += (await stat(finalPath)).size
    }
    return FINISHED
  })
}
