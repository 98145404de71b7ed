import { appendFileSync, mkdirSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'

/** The file appears whole or not at all: the application takes one that is there for a result. */
export function writeWhole(path: string, parts: Iterable<string>): void {
  const aside = `${path}.${process.pid}.tmp`
  mkdirSync(dirname(path), { recursive: true })
  try {
    writeFileSync(aside, '')
    for (const part of parts) appendFileSync(aside, part)
    renameSync(aside, path)
  } finally {
    rmSync(aside, { force: true })
  }
}
