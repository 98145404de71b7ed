/** Neither path ends in a separator. */
export interface FolderMove {
  from: string
  to: string
}

/** Where a path leads now. The first move that it lies in counts. */
export function movedPath(path: string, moves: readonly FolderMove[]): string {
  const move = moves.find(({ from }) => path.startsWith(from) && /^([\\/]|$)/.test(path.slice(from.length)))
  return move ? move.to + path.slice(move.from.length) : path
}
