/*
 * Checks neededPackages against the installed tree: esbuild's program for this platform and
 * processor must be listed, and each listed path must exist on disk.
 */
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { ROOT } from './setup/folders.mjs'
import { neededPackages } from './setup/npm-packages.mjs'

test('the programs for this machine are needed, those for others are not', () => {
  const paths = neededPackages().map(([path]) => path)
  expect(paths).toContain(`node_modules/@esbuild/${process.platform}-${process.arch}`)
  expect(paths.filter((path) => !existsSync(join(ROOT, path)))).toEqual([])
})
