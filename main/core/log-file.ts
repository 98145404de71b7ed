import { closeSync, fstatSync, mkdirSync, openSync, readdirSync, renameSync, rm, writeSync } from 'node:fs'
import { join } from 'node:path'

const MAX_FILE_BYTES = 5 * 1024 * 1024
/** Long enough to look into what somebody reports. */
const DAYS_KEPT = 30
const DAY_MS = 24 * 60 * 60 * 1000

/** The local date as "YYYY-MM-DD". */
export function localDay(date = new Date()): string {
  const twoDigits = (value: number) => String(value).padStart(2, '0')
  return `${date.getFullYear()}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`
}

export function generateLogName(): string {
  return `${localDay()}-quillmere.log`
}

/** A file for each day. Lines are written at once, so that the last ones before a crash are there. */
export class LogFile {
  private open?: { path: string; descriptor: number; bytes: number }

  constructor(private readonly folder: string) {}

  get path(): string {
    return join(this.folder, generateLogName())
  }

  /** Never fails: a full disk must not break the work that is being logged. */
  write(line: string): void {
    const text = `${line}\n`
    const bytes = Buffer.byteLength(text)
    if (bytes > MAX_FILE_BYTES) return
    try {
      let file = this.fileOfToday()
      if (file.bytes + bytes > MAX_FILE_BYTES) {
        this.close()
        renameSync(file.path, file.path.replace(/\.log$/, '.old.log'))
        file = this.fileOfToday()
      }
      file.bytes += writeSync(file.descriptor, text)
    } catch {
      // There is nowhere left to say so. The next line tries again.
    }
  }

  private fileOfToday() {
    const { path } = this
    if (this.open?.path === path) return this.open
    this.close()
    mkdirSync(this.folder, { recursive: true })
    this.removeOldFiles()
    const descriptor = openSync(path, 'a', 0o600)
    this.open = { path, descriptor, bytes: fstatSync(descriptor).size }
    return this.open
  }

  private removeOldFiles(): void {
    const oldestDay = localDay(new Date(Date.now() - DAYS_KEPT * DAY_MS))
    for (const name of readdirSync(this.folder)) {
      if (/^\d{4}-\d\d-\d\d-quillmere\b/.test(name) && name < oldestDay) rm(join(this.folder, name), () => {})
    }
  }

  private close(): void {
    const file = this.open
    this.open = undefined
    if (file) closeSync(file.descriptor)
  }
}
