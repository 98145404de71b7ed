import { mkdtempSync, realpathSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll } from 'vitest'
import { keptHandshake } from '../../scripts/build/settings'
import { waitFor } from './wait'

// Every test file gets a data folder of its own, so that no test can reach anybody's notes.
const folder = realpathSync(mkdtempSync(join(tmpdir(), 'quillmere-test-')))
process.env.QM_APP_USER_DATA_DIR = folder

// Code that runs from source must greet the built engine with the constant that it was built with.
process.env.QM_ENGINE_HANDSHAKE ||= keptHandshake()

function removeFolder(): boolean {
  try {
    rmSync(folder, { recursive: true, force: true })
    return true
  } catch {
    return false
  }
}

// Node's own retries do not remove what a program that is just ending has written since.
afterAll(() => waitFor('the data folder to be left', removeFolder))
