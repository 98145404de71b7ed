import { mkdir, readdir } from 'node:fs/promises'
import { dirname } from 'node:path'
import { isDiskAway, noteDiskOf } from '@main/core/disks'
import { pathExists } from '@main/core/files'
import { linkConfigService } from '@main/network/link-config.service'
import { I18nKey } from '@shared/i18n/keys'
import type { LinkTask } from '@shared/link/task'

/** Answers where it is, unless its disk is away. */
export async function makeDownloadFolder(): Promise<string> {
  const { downloadPath } = linkConfigService.getDownloadConfig()
  if (await isDiskAway(downloadPath)) throw new Error(I18nKey.linkTranscription.errorMessages.folderUnreachable)
  await mkdir(downloadPath, { recursive: true })
  await noteDiskOf(downloadPath)
  return downloadPath
}

/** The folder for downloads may lie on a disk that comes and goes. */
export async function canReachDownloadFolder(): Promise<boolean> {
  return makeDownloadFolder().then(
    () => true,
    () => false,
  )
}

/** Its disk has taken the whole folder along, or left an empty one. Who deleted only the file wants it anew. */
export async function isFileAway({ downloadedFilePath: path }: LinkTask): Promise<boolean> {
  if (!path || (await pathExists(path))) return false
  return (await readdir(dirname(path)).catch(() => [])).length === 0
}
