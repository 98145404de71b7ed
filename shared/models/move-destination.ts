/**
 * Decides whether the model folder may move to a new place, judging by the text of the two paths
 * alone. Both are brought to one spelling, and a target equal to the old folder or inside it is
 * refused.
 */
export type MoveDestinationCheck = { valid: true } | { valid: false; reason: 'missing-path' | 'same-or-nested' }

/** One spelling for a path of any platform. It knows nothing of links, and keeps the letter case. */
export function normalizeComparablePath(path: string): string {
  const slashed = path.trim().replaceAll('\\', '/')
  const drive = /^[a-z]:/i.exec(slashed)?.[0] ?? ''
  const rest = slashed.slice(drive.length)
  const isAbsolute = rest.startsWith('/')
  const kept: string[] = []
  for (const segment of rest.split('/')) {
    if (segment === '' || segment === '.') continue
    // A ".." takes back the segment before it. At the root it is dropped, and in a relative path
    // it stays when nothing is left to take back.
    if (segment === '..' && kept.length > 0 && kept.at(-1) !== '..') kept.pop()
    else if (segment !== '..' || !isAbsolute) kept.push(segment)
  }
  return `${drive}${isAbsolute ? '/' : ''}${kept.join('/')}`.replace(/(.)\/$/, '$1')
}

export function isSameOrDescendantPath(base: string, target: string): boolean {
  const [folder, path] = [normalizeComparablePath(base), normalizeComparablePath(target)]
  // The added slash keeps "/data/models-2" from counting as inside "/data/models". The root
  // already ends in one.
  return folder !== '' && path !== '' && `${path}/`.startsWith(folder === '/' ? folder : `${folder}/`)
}

export function validateModelMoveDestination(oldFolder: string, newFolder: string): MoveDestinationCheck {
  if (!oldFolder.trim() || !newFolder.trim()) return { valid: false, reason: 'missing-path' }
  return isSameOrDescendantPath(oldFolder, newFolder) ? { valid: false, reason: 'same-or-nested' } : { valid: true }
}
