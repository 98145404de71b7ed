/*
 * Reads the TypeScript files of the rooms, prints what findBorderFaults finds in them, and exits
 * with 1 if there is anything.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { join, sep } from 'node:path'
import { findBorderFaults, ROOMS } from './borders'
import { ROOT } from './setup/folders.mjs'

/**
 * A room without a folder is left out, since readdirSync would throw on it.
 */
const paths = ROOMS.filter((room) => existsSync(join(ROOT, room)))
  .flatMap((room) => readdirSync(join(ROOT, room), { recursive: true }).map((name) => `${room}/${name}`))
  .map((path) => path.replaceAll(sep, '/'))
  .filter((path) => /\.tsx?$/.test(path))

const faults = findBorderFaults(new Map(paths.map((path) => [path, readFileSync(join(ROOT, path), 'utf8')])))
for (const fault of faults) console.error(fault)
process.exit(faults.length > 0 ? 1 : 0)
