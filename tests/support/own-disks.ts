import { spawnSync } from 'node:child_process'
import { tmpdir } from 'node:os'

/** Whether an application can be given disks that only it sees, to fill them. Ubuntu lets nobody but root do that. */
export const hasOwnDisks = spawnSync('unshare', ['-Urm', 'mount', '-t', 'tmpfs', 'none', tmpdir()]).status === 0
