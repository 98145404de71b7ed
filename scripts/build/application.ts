/*
 * Starts the main process, the archives and the pages side by side, each through its own freshness
 * check, and rejects as soon as one fails.
 */
import type { Flavour } from '@shared/build-settings'
import { buildFolder } from '../setup/folders.mjs'
import { unlessFresh } from '../setup/freshness.mjs'
import { buildArchives } from './archives'
import { buildMain } from './main'
import { buildRenderer } from './renderer'

/** Builds the pieces whose sources have changed, and answers the build's folder. */
export async function buildApplication(flavour: Flavour, { withPages = true } = {}): Promise<string> {
  const folder = buildFolder(flavour)
  // Without pages the third entry is plain `false`, which `Promise.all` takes as already done.
  await Promise.all([
    unlessFresh(folder, 'main', () => buildMain(flavour, folder)),
    unlessFresh(folder, 'archives', () => buildArchives(flavour, folder)),
    withPages && unlessFresh(folder, 'renderer', () => buildRenderer(flavour, folder)),
  ])
  return folder
}
