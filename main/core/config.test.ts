import { mkdirSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'

vi.mock('@platform', () => import('@platform/testing'))

test('a data folder that was made before the first start is closed to other accounts', async () => {
  const userData = process.env.QM_APP_USER_DATA_DIR as string
  mkdirSync(join(userData, 'data'), { mode: 0o755 })
  await import('./config')
  for (const name of ['data', 'recovery']) expect(statSync(join(userData, name)).mode & 0o077).toBe(0)
})
