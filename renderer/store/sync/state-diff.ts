/*
 * Decides which fields of a state travel between stores and which of them have changed.
 * `detectStateDiff` narrows the fields first and then compares only those.
 */
import { deepEqual } from '@shared/utils/deep-equal'

export interface SyncedFields<State> {
  /** When not empty, only these fields travel. */
  syncFields?: (keyof State & string)[]
  /** Counts only without `syncFields`. */
  excludeFields?: (keyof State & string)[]
  /** Compare by content, so that a record rebuilt with the same values sends nothing. */
  deepCompare?: boolean
}

export function getFieldsToSync<State extends object>(state: State, options: SyncedFields<State>): string[] {
  const { syncFields = [], excludeFields = [] } = options
  const fields = Object.keys(state).filter((field) => field !== 'actions')
  // Names that the state does not have are dropped, and `actions` cannot be let in even by naming
  // it.
  if (syncFields.length > 0) return syncFields.filter((field) => fields.includes(field))
  return fields.filter((field) => !excludeFields.some((excluded) => excluded === field))
}

export function pickFields(source: object, fields: string[]): Record<string, unknown> {
  return Object.fromEntries(fields.map((field) => [field, Reflect.get(source, field)]))
}

/**
 * Only the fields of `next` are looked at, so one that exists in `previous` alone goes unreported.
 * `changes` holds the new values whole, not the parts that differ.
 */
export function detectStateDiff<State extends object>(previous: State, next: State, options: SyncedFields<State>) {
  const isSame = options.deepCompare ? deepEqual : Object.is
  const changedPaths = getFieldsToSync(next, options).filter(
    (field) => !isSame(Reflect.get(previous, field), Reflect.get(next, field)),
  )
  return { hasChanges: changedPaths.length > 0, changes: pickFields(next, changedPaths), changedPaths }
}
