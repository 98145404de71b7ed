import { isSureBirth } from '@main/core/recording-home'
import { findFiles } from '@main/core/same-file'
import type { ScannedFile } from '@shared/types/watch'

/** By their birth, which no other name, folder or date changes. */
const births = new Map<number, Set<number>>()

/** For files that the user is asked about. Whoever renames or moves one before the answer has not chosen it. */
export async function noteOffered(configId: number, offered: readonly ScannedFile[]): Promise<void> {
  const files = await findFiles(offered.map(({ path }) => path))
  births.set(configId, new Set([...files.values()].map(({ madeAt }) => madeAt).filter(isSureBirth)))
}

export const noteDecided = (configId: number) => births.delete(configId)

export const isUndecided = (configId: number, birth: number | null) => births.get(configId)?.has(birth ?? 0) === true
