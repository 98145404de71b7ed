import { mkdir, readdir } from 'node:fs/promises'
import { dirname } from 'node:path'
import { lookInTurn, lookUnlessHanging } from '@main/core/disk-turns'
import { isDiskAway, noteDiskOf } from '@main/core/disks'
import { pathExists } from '@main/core/files'
import { linkConfigService } from '@main/network/link-config.service'
import { I18nKey } from '@shared/i18n/keys'
import type { LinkTask } from '@shared/link/task'
import { removeWorkFolder } from './downloader/work-folder'
import { removeUnfinishedDownloads } from './file-names'

/** Answers where it is, unless its disk is away, or hangs. */
export function makeDownloadFolder(): Promise<string> {
  const { downloadPath } = linkConfigService.getDownloadConfig()
  return lookUnlessHanging(downloadPath, async () => {
    if (await isDiskAway(downloadPath)) throw new Error(I18nKey.linkTranscription.errorMessages.folderUnreachable)
    await mkdir(downloadPath, { recursive: true })
    await noteDiskOf(downloadPath)
    return downloadPath
  })
}

/** The folder for downloads may lie on a disk that comes and goes. */
export async function canReachDownloadFolder(): Promise<boolean> {
  return makeDownloadFolder().then(
    () => true,
    () => false,
  )
}

/** Its disk hangs, has taken the whole folder along, or left an empty one. Who deleted only the file wants it anew. */
export async function isFileAway({ downloadedFilePath: path }: LinkTask): Promise<boolean> {
  if (!path) return false
  const look = async () => !(await pathExists(path)) && (await readdir(dirname(path)).catch(() => [])).length === 0
  return lookUnlessHanging(path, look).catch(() => true)
}

/** A broadcast may have begun in another folder for downloads, whose disk has gone since. Answers such folders. */
export async function findAwayRecordings({ recognition }: LinkTask): Promise<string[]> {
  const away: string[] = []
  for (const folder of recognition?.recordedIn ?? []) {
    if (await lookUnlessHanging(folder, () => isDiskAway(folder)).catch(() => true)) away.push(folder)
  }
  return away
}

/**
 * What a link has only downloaded in part, also in earlier folders for downloads. From a disk that hangs it goes once
 * that answers, and nobody waits for it.
 */
export async function removeLeftovers(taskId: string, recordedIn: string[] = []): Promise<void> {
  const { downloadPath } = linkConfigService.getDownloadConfig()
  for (const folder of new Set([downloadPath, ...recordedIn])) {
    const removal = lookInTurn(folder, async () => {
      await removeUnfinishedDownloads(taskId, folder)
      await removeWorkFolder(taskId, folder)
    })
    const isNextTurn = lookUnlessHanging(folder, async () => {})
    // A disk that can only be read by now keeps what it has. The link itself is gone already.
    await Promise.race([removal, isNextTurn]).catch(() => {})
  }
}
