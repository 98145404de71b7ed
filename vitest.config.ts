import { availableParallelism } from 'node:os'
import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'

const ROOMS = '{shared,platform,main,bridge,renderer,programs,scripts}'
const MINUTE = 60_000

/** For tests with real engines and browsers, several of which share a machine that may have two cores. */
const PATIENT = { testTimeout: 10 * MINUTE, hookTimeout: 10 * MINUTE, expect: { poll: { timeout: 3 * MINUTE } } }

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
    testTimeout: 2 * MINUTE,
    hookTimeout: 2 * MINUTE,
    expect: { poll: { timeout: MINUTE } },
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
        test: { ...PATIENT, name: 'engines', include: [`${ROOMS}/**/*.engine.test.ts`] },
      },
      {
        extends: true,
        test: { ...PATIENT, name: 'journeys', include: ['tests/**/*.journey.ts'] },
      },
    ],
  },
})
