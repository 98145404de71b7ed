import { mkdir, readdir } from 'node:fs/promises'
import { dirname } from 'node:path'
import { lookUnlessHanging } from '@main/core/disk-turns'
import { isDiskAway, noteDiskOf } from '@main/core/disks'
import { pathExists } from '@main/core/files'
import { linkConfigService } from '@main/network/link-config.service'
import { I18nKey } from '@shared/i18n/keys'
import type { LinkTask } from '@shared/link/task'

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
