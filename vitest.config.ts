import { availableParallelism } from 'node:os'
import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'

const ROOMS = '{shared,platform,main,bridge,renderer,programs,scripts}'
const MINUTE = 60_000

export default defineConfig({
  resolve: {
    tsconfigPaths: true,
    // As in the build of the pages.
    alias: {
      '@lmstudio/lms-isomorphic': fileURLToPath(new URL('renderer/services/ai/lm-studio-socket.ts', import.meta.url)),
    },
  },
  test: {
    setupFiles: ['tests/support/data-folder.ts'],
    server: { deps: { inline: ['@lmstudio/sdk'] } },
    // A journey keeps a browser and an engine busy beside its worker.
    maxWorkers: Math.max(2, Math.floor(availableParallelism() / 2)),
    // Limits only end a test that hangs; they are wide so that a busy machine fails nothing.
    testTimeout: MINUTE,
    hookTimeout: 2 * MINUTE,
    expect: { poll: { timeout: 30_000 } },
    projects: [
      { extends: true, test: { name: 'unit', include: [`${ROOMS}/**/*.test.ts`], exclude: ['**/*.engine.test.ts'] } },
      {
        extends: true,
        test: {
          name: 'screens',
          include: [`${ROOMS}/**/*.test.tsx`],
          environment: 'happy-dom',
          setupFiles: ['tests/support/screen-cleanup.ts'],
        },
      },
      {
        extends: true,
        test: {
          name: 'engines',
          include: [`${ROOMS}/**/*.engine.test.ts`],
          testTimeout: 4 * MINUTE,
          hookTimeout: 10 * MINUTE,
        },
      },
      {
        extends: true,
        test: {
          name: 'journeys',
          include: ['tests/**/*.journey.ts'],
          testTimeout: 4 * MINUTE,
          hookTimeout: 10 * MINUTE,
        },
      },
    ],
  },
})
