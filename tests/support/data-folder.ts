import { mkdtempSync, realpathSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll } from 'vitest'

// Every test file gets a data folder of its own, so that no test can reach anybody's notes.
const folder = realpathSync(mkdtempSync(join(tmpdir(), 'quillmere-test-')))
process.env.QM_APP_USER_DATA_DIR = folder

afterAll(() => rmSync(folder, { recursive: true, force: true, maxRetries: 3 }))
