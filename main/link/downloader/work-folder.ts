import { constants } from 'node:fs'
import { type FileHandle, mkdir, open, readdir, rename, rmdir } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { ASIDE_NAME, keepsOwners } from '@main/core/files'
import { isSharedFolder, linkToOpen } from '@main/core/open-folder'
import { removeFile } from '@main/core/remove'
import { linkConfigService } from '@main/network/link-config.service'
import { I18nKey } from '@shared/i18n/keys'
import { errorCode } from '@shared/log/errors'
import { getUniqueFileName, isOfTask, taskSuffixOf } from '../file-names'

/** Watched folders leave out whatever begins so. */
const workFolderOf = (taskId: string, downloadPath: string) =>
  join(downloadPath, `.quillmere-download${taskSuffixOf(taskId)}`)

/** Nothing on a disk that knows no owners or no rights: there, no folder is out of reach. */
async function openPrivate(path: string): Promise<FileHandle | undefined> {
  const folder = await open(path, constants.O_DIRECTORY | constants.O_NOFOLLOW)
  const { uid, mode } = await folder.stat()
  const isOurs = uid === process.getuid?.()
  if (isOurs && (mode & 0o077) === 0) return folder
  await folder.close()
  if (!isOurs && (await keepsOwners(dirname(path))))
    throw new Error(I18nKey.linkTranscription.errorMessages.permissionDenied)
  return undefined
}

/**
 * Everybody can read on the downloader's command line where it writes. Who may write there too could put a link to one
 * of the user's files in that place. So it then works in a folder of ours, out of which only the whole file comes.
 */
export async function inWorkFolder(
  taskId: string,
  downloadPath: string,
  download: (folder: string) => Promise<string>,
): Promise<string> {
  if (!CONFIG.isLinux || !(await isSharedFolder(downloadPath))) return download(downloadPath)
  const path = workFolderOf(taskId, downloadPath)
  await mkdir(path, { mode: 0o700 }).catch((error) => {
    if (errorCode(error) !== 'EEXIST') throw error
  })
  const folder = await openPrivate(path)
  try {
    if (!folder) return await download(downloadPath)
    const file = await download(linkToOpen(folder))
    const { continueDownloads } = linkConfigService.getDownloadConfig()
    const name = continueDownloads ? basename(file) : await getUniqueFileName(basename(file), downloadPath)
    await rename(file, join(downloadPath, name))
    return join(downloadPath, name)
  } finally {
    await folder?.close()
    // What is to be resumed stays.
    await rmdir(path).catch(() => {})
  }
}

/** Only what is the task's own: others may have put one of the user's folders in this place. */
export async function removeWorkFolder(taskId: string, downloadPath: string): Promise<void> {
  const path = workFolderOf(taskId, downloadPath)
  const folder = CONFIG.isLinux ? await openPrivate(path).catch(() => undefined) : undefined
  if (!folder) return
  const names = (await readdir(linkToOpen(folder))).filter((name) => isOfTask(taskId, name) || ASIDE_NAME.test(name))
  for (const name of names) await removeFile(join(linkToOpen(folder), name))
  await folder.close()
  await rmdir(path).catch(() => {})
}
