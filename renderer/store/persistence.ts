import { isRecord } from '@shared/utils/is-record'
import { createJSONStorage, type PersistOptions, type PersistStorage } from 'zustand/middleware'
import { shallow } from 'zustand/shallow'

export type SavedRecord = Record<string, unknown>

/** Tests for saved fields that need more than the same kind of value as their default. */
export type FieldChecks<State> = { [Field in keyof State]?: (saved: unknown) => boolean }

interface SavedStoreOptions<State> {
  /** Fields that start afresh with every page. */
  transient?: readonly (keyof State)[]
  checks?: FieldChecks<State>
  /** Brings the record of an earlier release into today's shape, before its fields are checked. */
  repair?: (saved: SavedRecord) => SavedRecord
}

export function isOneOf(values: readonly unknown[] | SavedRecord): (saved: unknown) => boolean {
  return (saved) => Object.values(values).includes(saved)
}

const kindOf = (value: unknown) => (Array.isArray(value) ? 'list' : value === null ? 'null' : typeof value)

/** Writes only what has changed: most changes of a store concern fields that are not saved. */
function calmStorage(): PersistStorage<SavedRecord> | undefined {
  const storage = createJSONStorage<SavedRecord>(() => localStorage)
  let written: SavedRecord | undefined
  return (
    storage && {
      ...storage,
      setItem(name, value) {
        if (written && shallow(written, value.state)) return
        storage.setItem(name, value)
        written = value.state
      },
    }
  )
}

/**
 * Options for zustand's `persist`. Everything but the actions and transient fields is saved under `name`. At load a
 * damaged field falls back to its default alone, so the rest of the record survives.
 */
export function savedAs<State extends { actions: unknown }>(
  name: string,
  { transient = [], checks = {}, repair = (saved) => saved }: SavedStoreOptions<State> = {},
): PersistOptions<State, SavedRecord> {
  const savedFields = (state: State) =>
    (Object.keys(state) as (keyof State & string)[]).filter(
      (field) => field !== 'actions' && !transient.includes(field),
    )

  return {
    name,
    storage: calmStorage(),
    partialize: (state) => Object.fromEntries(savedFields(state).map((field) => [field, state[field]])),
    // Without this, a record that carries another version number would be thrown away whole.
    migrate: (saved) => saved as SavedRecord,
    merge: (stored, defaults) => {
      if (!isRecord(stored)) return defaults
      const saved = repair(stored)
      const usable = savedFields(defaults).filter(
        (field) => checks[field]?.(saved[field]) ?? kindOf(saved[field]) === kindOf(defaults[field]),
      )
      return { ...defaults, ...Object.fromEntries(usable.map((field) => [field, saved[field]])) }
    },
  }
}
