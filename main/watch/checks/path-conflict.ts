import { resolve } from 'node:path'
import { isInside } from '@main/core/files'
import { realLocation } from '@main/core/real-location'
import { watchConfigDb } from '@main/watch/tables/watch-config-db'
import { I18nKey } from '@shared/i18n/keys'
import type { PathConflict } from '@shared/types/watch'

/** Also drops a separator at the end, and follows links. Letter case counts on every platform. */
const resolveFolder = (path: string) => realLocation(resolve(path)) ?? resolve(path)

/** Whether a folder may be watched beside those that are watched already, in whichever space. */
export function checkConflict(folderPath: string, recursive: boolean, excludeConfigId?: number): PathConflict {
  const wanted = resolveFolder(folderPath)
  for (const conflictingConfig of watchConfigDb.findAll()) {
    if (conflictingConfig.id === excludeConfigId) continue
    const existing = resolveFolder(conflictingConfig.folderPath)
    const conflict = (conflictType: Conflict, message: string) =>
      ({ hasConflict: true, conflictType, conflictingConfig, message }) as const
    if (existing === wanted) return conflict('exact', I18nKey.watch.pathConflictExact)
    if (conflictingConfig.recursive && isInside(existing, wanted)) {
      return conflict('child_of_existing', I18nKey.watch.pathConflictChildOfExisting)
    }
    if (recursive && isInside(wanted, existing)) {
      return conflict('parent_of_existing', I18nKey.watch.pathConflictParentOfExisting)
    }
  }
  return { hasConflict: false }
}

type Conflict = Extract<PathConflict, { hasConflict: true }>['conflictType']
