import { readFileSync } from 'node:fs'
import { rename, writeFile } from 'node:fs/promises'
import { parseRecord } from '@shared/utils/parse-record'

/** A player stores its place four times a second, and a full disk may soon have room. */
const SAVE_AGAIN_MS = 5000

export type Stored = Record<string, string>

/**
 * What the pages have stored, with the user's settings. The browser keeps it as well, but saves nothing more once a
 * full disk has refused a write, and after nine such writes it throws everything away.
 */
export class PageStorage {
  private readonly byHost: Partial<Record<string, Stored>>
  private isSaved = true
  private saving = Promise.resolve()
  private pause?: NodeJS.Timeout

  constructor(private readonly file: string) {
    this.byHost = (readIfSound(file) ?? {}) as Record<string, Stored>
  }

  get(host: string): Stored {
    return this.byHost[host] ?? {}
  }

  /** Nothing, in place of a text, removes it. */
  change(host: string, changes: Record<string, string | null>): void {
    const before = this.get(host)
    const changed = Object.entries(changes).filter(([key, value]) => value !== (before[key] ?? null))
    if (changed.length === 0) return
    const after = Object.entries({ ...before, ...Object.fromEntries(changed) }).filter(([, value]) => value !== null)
    this.byHost[host] = Object.fromEntries(after) as Stored
    this.isSaved = false
    if (!this.pause) void this.save()
  }

  /** Writes all changes until now at once. Later ones, and what found no room, wait for the end of the pause. */
  save(): Promise<void> {
    if (this.isSaved) return this.saving
    this.isSaved = true
    clearTimeout(this.pause)
    this.pause = setTimeout(() => {
      this.pause = undefined
      void this.save()
    }, SAVE_AGAIN_MS).unref()
    this.saving = this.saving.then(async () => {
      try {
        await writeFile(`${this.file}.new`, JSON.stringify(this.byHost), { mode: 0o600 })
        await rename(`${this.file}.new`, this.file)
      } catch {
        this.isSaved = false
      }
    })
    return this.saving
  }
}

/** After a loss of power it may be half a file. The browser still has its own then. */
function readIfSound(file: string): Record<string, unknown> | undefined {
  try {
    return parseRecord(readFileSync(file))
  } catch {
    return undefined
  }
}
