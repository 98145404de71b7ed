import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import type { Flavour } from '@shared/build-settings'
import tailwindcss from '@tailwindcss/vite'
import react from '@vitejs/plugin-react'
import { build, type InlineConfig } from 'vite'
import { ROOT } from '../setup/folders.mjs'
import { contentPolicy } from './content-policy'
import { buildConstants } from './settings'

const PAGES = join(ROOT, 'renderer', 'pages')

/** A page names its script and styles as "../windows/…", which a browser asks of the development server as "/windows/…". */
const SOURCES_OF_PAGES = Object.fromEntries(
  ['windows', 'styles'].map((folder) => [`/${folder}`, join(ROOT, 'renderer', folder)]),
)

export function rendererConfig(flavour: Flavour): InlineConfig {
  return {
    configFile: false,
    root: PAGES,
    publicDir: join(ROOT, 'renderer', 'public'),
    logLevel: 'warn',
    plugins: [react(), tailwindcss(), contentPolicy()],
    resolve: {
      alias: {
        '@shared': join(ROOT, 'shared'),
        '@renderer': join(ROOT, 'renderer'),
        ...SOURCES_OF_PAGES,
        // Pages reach no foreign address, so LM Studio's client gets a socket that goes through the main process.
        process: join(ROOT, 'renderer', 'services', 'ai', 'no-process.ts'),
        '@lmstudio/lms-isomorphic': join(ROOT, 'renderer', 'services', 'ai', 'lm-studio-socket.ts'),
      },
    },
    define: buildConstants(flavour, 'page'),
    server: { host: '127.0.0.1', fs: { allow: [ROOT] } },
  }
}

export async function buildRenderer(flavour: Flavour, folder: string): Promise<void> {
  const input = readdirSync(PAGES)
    .filter((name) => name.endsWith('.html'))
    .map((name) => join(PAGES, name))
  await build({
    ...rendererConfig(flavour),
    build: {
      outDir: join(folder, 'renderer'),
      emptyOutDir: true,
      target: 'chrome120',
      reportCompressedSize: false,
      chunkSizeWarningLimit: 1500,
      rolldownOptions: { input },
    },
  })
}
