import { mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { errorCode } from '@shared/log/errors'
import { parseRecord } from '@shared/utils/parse-record'

/** One JSON object on disk. A change either reaches the disk whole or leaves file and memory as they were. */
export class ConfigFile<Values extends object> {
  /** Where content that did not parse was put, so that its owner can still rescue it. */
  readonly damagedCopy: string | undefined
  private values: Partial<Values> = {}

  constructor(
    readonly path: string,
    private readonly defaults: Partial<Values>,
    /** A value that was changed by hand into none of its kind counts as missing, so that its default applies. */
    isSound: (key: string, value: unknown) => boolean = () => true,
  ) {
    const text = readIfPresent(path)
    if (text === undefined) return
    // Some editors put a byte-order mark in front of a file that was changed by hand.
    const parsed = parseRecord(text.replace(/^\uFEFF/, ''))
    if (parsed) {
      const sound = Object.entries(parsed).filter(([key, value]) => isSound(key, value))
      this.values = Object.fromEntries(sound) as Partial<Values>
    } else {
      this.damagedCopy = `${path}.damaged-${Date.now()}`
      renameSync(path, this.damagedCopy)
    }
  }

  get<Key extends keyof Values>(key: Key): Values[Key] | undefined {
    return this.values[key] ?? this.defaults[key]
  }

  set<Key extends keyof Values>(key: Key, value: Values[Key]): void {
    this.save({ ...this.values, [key]: value })
  }

  delete(key: keyof Values): void {
    if (!(key in this.values)) return
    const remaining = { ...this.values }
    delete remaining[key]
    this.save(remaining)
  }

  private save(values: Partial<Values>): void {
    const aside = `${this.path}.tmp`
    mkdirSync(dirname(this.path), { recursive: true })
    try {
      writeFileSync(aside, `${JSON.stringify(values, null, 2)}\n`, { mode: 0o600, flush: true })
      renameSync(aside, this.path)
    } catch (error) {
      rmSync(aside, { force: true })
      throw error
    }
    this.values = values
  }
}

/** A file that exists but cannot be read is an error: starting from the defaults would overwrite it. */
function readIfPresent(path: string): string | undefined {
  try {
    return readFileSync(path, 'utf8')
  } catch (error) {
    if (errorCode(error) === 'ENOENT') return undefined
    throw error
  }
}
