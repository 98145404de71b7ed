import { dirname, join } from 'node:path'
import { CONFIG } from '@main/core/config'
import type { SaveInfo, TempFileStrategy } from '@shared/types/recording'
import { movedPath } from '@shared/utils/moved-path'

export const USER_DATA_FOLDER = dirname(CONFIG.dirs.appDir)

export const recoveryFolder = (userData: string) => join(userData, 'recovery')

/** A kept record with its paths as they are now: the data folder may have come from another computer or disk since. */
export function withPathsOfToday<Kept extends object>(record: Kept): Kept {
  const follow = (value: unknown) => (typeof value === 'string' ? movedPath(value, CONFIG.moves) : value)
  return Object.fromEntries(Object.entries(record).map(([name, value]) => [name, follow(value)])) as Kept
}

/** The folder in which recordings of this kind keep folders of their own until they are saved. */
export function folderOfStrategy(
  userData: string,
  saveLocation: string,
  strategy: TempFileStrategy | undefined,
): string | undefined {
  if (strategy === 'central-recovery-dir') return join(recoveryFolder(userData), 'active')
  return strategy && join(saveLocation, '.quillmere-temp')
}

/** Where a recording grows: it needs as much room there as in its save folder. */
export const temporaryFolderOf = (userData: string, { saveLocation, recovery }: SaveInfo) =>
  folderOfStrategy(userData, saveLocation, recovery?.tempFileStrategy) ?? saveLocation
