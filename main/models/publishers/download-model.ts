import { rename } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { hubRepositoryUrl } from '@shared/models/locations'
import { findPublishedModel, isPublisherAddress, type PublishedModel } from '@shared/models/publishers'
import { WHISPER_MODEL_FACTS } from '@shared/models/whisper-facts'
import { DownloadErrorKind, type DownloadProgress, DownloadResult } from '@shared/types/download'
import { WhisperModel } from '@shared/types/enums'
import { download } from '../download/downloader'
import { CANCELLED, DownloadError, FINISHED, failureOf, isLocalFailure } from '../download/failures'
import { PartialFile } from '../download/partial-file'
import { Room } from '../download/room'
import type { Transfer, TransferResult } from '../download/types'
import { removeModelEntry } from '../folder/model-entry'
import { gatherFiles } from './gather-files'
import { CHECKPOINT_TEXTS, CHECKPOINT_WEIGHTS, ggmlFromCheckpoint } from './whisper-to-ggml'

/** OpenAI's own checkpoints, from which whisper.cpp's files can be made where its repository is out of reach. */
const CHECKPOINTS = [
  { model: WhisperModel.Tiny, repository: 'openai/whisper-tiny', weightBytes: 151_061_672 },
  { model: WhisperModel.Base, repository: 'openai/whisper-base', weightBytes: 290_403_936 },
  { model: WhisperModel.Small, repository: 'openai/whisper-small', weightBytes: 966_995_080 },
]

/** Like `download`, and knows what to do for a model that is not to be had as the one file that was asked for. */
export async function downloadModel(transfer: Transfer): Promise<TransferResult> {
  const [firstSource = ''] = transfer.sources
  try {
    if (!isPublisherAddress(firstSource)) return await downloadOrConvert(transfer)
    const model = findPublishedModel(firstSource)
    if (!model) throw new DownloadError(DownloadErrorKind.SourceUnavailable, 'This model has no public source', 404)
    return await assembleFolder(model, transfer)
  } catch (error) {
    return transfer.signal?.aborted ? CANCELLED : failureOf(error, transfer.settings, firstSource)
  }
}

/** The model's folder appears beside the archive that was asked for, whole or not at all. */
export function assembleFolder(model: Omit<PublishedModel, 'archiveUrl'>, transfer: Transfer): Promise<TransferResult> {
  return withGatheredFiles(model, transfer, async (gathered) => {
    const folder = join(dirname(transfer.finalPath), model.folder)
    await removeModelEntry(folder)
    await rename(gathered, folder)
    return { ...FINISHED, isUnpacked: true }
  })
}

async function downloadOrConvert(transfer: Transfer): Promise<TransferResult> {
  const facts = Object.values(WHISPER_MODEL_FACTS).find(({ url }) => transfer.sources.includes(url))
  let wasReached = false
  const outcome = await download({
    ...transfer,
    expectedHash: transfer.expectedHash || facts?.published?.sha256,
    onProgress: (progress) => {
      wasReached = true
      transfer.onProgress?.(progress)
    },
  })
  const checkpoint = CHECKPOINTS.find(({ model }) => WHISPER_MODEL_FACTS[model] === facts)
  // The checkpoints lie on the same hub, so only a hub that answers is worth another question.
  if (!checkpoint || wasReached || !outcome.httpStatus) return outcome

  transfer.note?.(`Making the model from ${checkpoint.repository}`)
  const sourceUrl = hubRepositoryUrl(checkpoint.repository)
  const files = [...CHECKPOINT_TEXTS, CHECKPOINT_WEIGHTS].map((name) => ({ name, url: `${sourceUrl}/${name}` }))
  return withGatheredFiles({ files, approximateBytes: checkpoint.weightBytes }, transfer, async (gathered) => {
    const partial = new PartialFile(transfer.finalPath)
    try {
      await partial.discard()
      await Room.for(dirname(partial.path), facts?.sizeBytes ?? 0)
      const file = await partial.openToWrite({ appends: false })
      await pipeline(ggmlFromCheckpoint(gathered), file.createWriteStream(), { signal: transfer.signal })
      await partial.finalizePartFile({ size: facts?.sizeBytes, sha256: facts?.published?.sha256 })
    } catch (error) {
      await partial.discard()
      // Unless the trouble lies here, the checkpoint is at fault, and the next try must fetch it anew.
      const isSound = transfer.signal?.aborted || isLocalFailure(failureOf(error, transfer.settings).errorKey)
      if (!isSound) await removeModelEntry(gathered)
      throw error
    }
    return { ...FINISHED, sourceUrl }
  })
}

/** The files gather in a folder beside the final path, which stays for a later try as a partial file would. */
async function withGatheredFiles(
  model: Pick<PublishedModel, 'files' | 'approximateBytes'>,
  { finalPath, settings, signal, note, onProgress }: Transfer,
  finish: (gathered: string) => Promise<TransferResult>,
): Promise<TransferResult> {
  const gathered = `${finalPath}.parts`
  let latest: DownloadProgress = { percentage: 0, downloadedBytes: 0, elapsedTime: 0 }
  const follow = (progress: DownloadProgress) => {
    latest = progress
    onProgress?.(progress)
  }
  let outcome = await gatherFiles(model, gathered, { settings, signal, note, onProgress: follow })
  if (outcome.result === DownloadResult.Finish) outcome = await finish(gathered)

  const isFinished = outcome.result === DownloadResult.Finish
  if (isFinished || !settings.continueDownloads) await removeModelEntry(gathered)
  if (isFinished) onProgress?.({ ...latest, percentage: 100, totalBytes: latest.downloadedBytes, estimatedTime: 0 })
  return outcome
}
