import { expect, test } from 'vitest'
import { findBorderFaults } from './borders'

test.each([
  ['a page may take types from the main process', { 'renderer/a.ts': "import type { A } from '@main/a'" }, undefined],
  ['but no code', { 'renderer/a.ts': "import {\n  a,\n} from '@main/a'" }, 'may not import main/a'],
  ['nor by a relative path, lazily', { 'renderer/a.ts': "await import('../main/a')" }, 'may not import main/a'],
  ['shared code runs without Node', { 'shared/a.ts': "import 'node:fs'" }, 'may not import node/fs'],
  ['circles are found', { 'main/a.ts': "import './b'", 'main/b.ts': "export { a } from '@main/a'" }, 'A circle'],
])('%s', (_rule, sources, fault) => {
  const faults = findBorderFaults(new Map(Object.entries(sources)))
  expect(faults).toEqual(fault ? [expect.stringContaining(fault)] : [])
})
