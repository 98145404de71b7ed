/*
 * Feeds small invented sources to `findBorderFaults` and checks what it complains of. Each row
 * names a rule, gives sources by path, and ends with part of the expected fault, or undefined
 * where the import is allowed.
 */
import { expect, test } from 'vitest'
import { findBorderFaults } from './borders'

// The sources exist only in these maps, and an import may name a file that is not among them. The
// last row relies on this: its files form no circle, only their features do.
test.each([
  [
    'a page may take types from the main process',
    { 'renderer/ipc/a.ts': "import type { A } from '@main/a'" },
    undefined,
  ],
  ['but no code', { 'renderer/ipc/a.ts': "import {\n  a,\n} from '@main/a'" }, 'may not import main/a'],
  ['nor by a relative path, lazily', { 'renderer/ipc/a.ts': "await import('../../main/a')" }, 'may not import main/a'],
  ['shared code runs without Node', { 'shared/a.ts': "import 'node:fs'" }, 'may not import node/fs'],
  ['circles are found', { 'main/core/a.ts': "import './b'", 'main/core/b.ts': "export { a } from './a'" }, 'A circle'],
  [
    'also of types, whose files nobody can read alone',
    { 'shared/a.ts': "import type { B } from './b'", 'shared/b.ts': "import type { A } from './a'" },
    'A circle',
  ],
  ['a lower room is there for all', { 'main/ipc/a.ts': "import '@main/core/a'" }, undefined],
  ['not even a type from a floor up', { 'main/core/a.ts': "import type { A } from '@main/ipc/a'" }, 'a floor up'],
  ['stores know no screen', { 'renderer/store/a.ts': "import('@renderer/features/home/a')" }, 'a floor up'],
  ['a new room needs its floor', { 'main/new/a.ts': "import '@main/core/a'" }, 'main/new has no floor'],
  [
    'features use each other in one direction only',
    {
      'renderer/features/home/a.ts': "import '../batch/a'",
      'renderer/features/batch/b.ts': "import type { A } from '@renderer/features/home/b'",
    },
    'A circle of imports: renderer/features/home → renderer/features/batch',
  ],
])('%s', (_rule, sources, fault) => {
  const faults = findBorderFaults(new Map(Object.entries(sources)))
  // The list must match as a whole, so a second fault fails the row just as a missing one does.
  expect(faults).toEqual(fault ? [expect.stringContaining(fault)] : [])
})
