import { lstat, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { keepsOwners } from '@main/core/files'
import { isForeign } from '@main/core/open-folder'
import { startUpText } from '@main/core/start-up-text'
import { app } from '@platform'

/** Whoever owns the data folder, or something of ours in it, could read every note and change the programs that we start. */
export async function assertOwnData(): Promise<void> {
  const folder = app.getPath('userData')
  const inside = [CONFIG.dirs.appDir, join(folder, 'recovery'), ...app.getPrivatePaths()]
  const found = await Promise.all([stat(folder), ...inside.map((path) => lstat(path).catch(() => undefined))])
  const foreign = [folder, ...inside].find((_path, index) => found[index] && isForeign(found[index]))
  if (foreign && (await keepsOwners(folder).catch(() => true))) throw new Error(startUpText('foreignData', foreign))
}
