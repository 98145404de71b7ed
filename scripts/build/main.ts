/*
 * Fills the build's folder with all but the archives and the pages: the bundled main process, the
 * bridge, the host's page scripts and the static files.
 */
import { cp, rm } from 'node:fs/promises'
import { join } from 'node:path'
import type { Flavour } from '@shared/build-settings'
import { ROOT } from '../setup/folders.mjs'
import { bundleForNode, bundleForPage } from './bundle'
import { buildHostScripts } from './host-scripts'

/** These bring native code or read files of their own, so they stay in node_modules. */
const NOT_BUNDLED = ['better-sqlite3', '@napi-rs/keyring', 'koffi', 'x11', 'dbus-native', 'systeminformation']

export async function buildMain(flavour: Flavour, folder: string): Promise<void> {
  // Code splitting names its chunks by their content, so old ones would pile up. This must end
  // before the bundler writes here.
  await rm(join(folder, 'main'), { recursive: true, force: true })
  await Promise.all([
    bundleForNode(flavour, { entryPoints: ['main/index.ts'], outdir: join(folder, 'main'), external: NOT_BUNDLED }),
    bundleForPage(flavour, { entryPoints: ['bridge/index.ts'], outdir: join(folder, 'bridge') }),
    buildHostScripts(flavour, folder),
    cp(join(ROOT, 'static'), join(folder, 'static'), { recursive: true }),
  ])
}
