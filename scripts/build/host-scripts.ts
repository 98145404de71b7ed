import { cp } from 'node:fs/promises'
import { join } from 'node:path'
import type { Flavour } from '@shared/build-settings'
import { ROOT } from '../setup/folders.mjs'
import { bundleForPage } from './bundle'

const SOURCES = join(ROOT, 'platform', 'chromium', 'page')

/** What the Chromium host itself runs in pages: the transport under the bridge, and its own dialogs. */
export async function buildHostScripts(flavour: Flavour, folder: string): Promise<void> {
  const outdir = join(folder, 'platform')
  await Promise.all([
    bundleForPage(flavour, { entryPoints: [join(SOURCES, 'transport.ts')], outdir, globalName: 'transport' }),
    bundleForPage(flavour, { entryPoints: [join(SOURCES, 'dialog', 'dialog.ts')], outdir }),
    cp(join(SOURCES, 'dialog', 'dialog.html'), join(outdir, 'dialog.html')),
  ])
}
