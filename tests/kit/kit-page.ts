/*
 * Builds the kit's page into a temporary folder, serves it locally and hands out browser pages
 * that show it. The caller gets `open` for any number of pages and must call `stop` at the end to
 * release browser, server and folder.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { findBrowser } from '@platform/chromium/browser/command'
import { type BrowserContextOptions, chromium } from 'playwright-core'
import { build, type InlineConfig, preview } from 'vite'
import { rendererConfig } from '../../scripts/build/renderer'

export const kitConfig = (): InlineConfig => ({
  ...rendererConfig('release'),
  root: join(import.meta.dirname, 'page'),
  publicDir: false,
})

/** Builds the kit's page as the windows are built, serves it, and starts a browser for it. */
export async function startKit() {
  const outDir = await mkdtemp(join(tmpdir(), 'quillmere-kit-'))
  const config = {
    ...kitConfig(),
    build: { outDir, emptyOutDir: true, reportCompressedSize: false, chunkSizeWarningLimit: 2000 },
  }
  await build(config)
  // Port 0 lets the system pick a free one, so `open` has to read the address from the server.
  const server = await preview({ ...config, preview: { host: '127.0.0.1', port: 0 } })
  const browser = await chromium.launch({ executablePath: findBrowser() })
  return {
    /** The query takes `theme=dark`, `language=de` and `list`. */
    async open(query = '', options: BrowserContextOptions = {}) {
      // Options given by the caller come last and replace the default viewport.
      const page = await browser.newPage({ viewport: { width: 1400, height: 900 }, ...options })
      await page.goto(`${server.resolvedUrls!.local[0]}?${query}`)
      await page.getByRole('main').waitFor()
      return page
    },
    async stop() {
      // The folder goes last, as the server reads from it.
      await browser.close()
      await server.close()
      await rm(outDir, { recursive: true })
    },
  }
}
