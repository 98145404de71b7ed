import { posix } from 'node:path'

/** What each room may import besides itself. `types` may be imported with `import type` only. */
const BORDERS: Record<string, { code: string[]; types?: string[] }> = {
  shared: { code: [] },
  platform: { code: ['shared', 'node'] },
  main: { code: ['shared', 'platform', 'node'] },
  bridge: { code: ['shared'] },
  renderer: { code: ['shared'], types: ['main'] },
  programs: { code: ['shared', 'node'] },
}

export const ROOMS = Object.keys(BORDERS)

const STATIC_IMPORT = /^(?:import|export)\s+(type\s)?(?:[\w\s{},*$]+?\sfrom\s+)?'([^']+)'/gm
const LAZY_IMPORT = /\bimport\('([^']+)'\)/g

interface Import {
  /** A path from the project's root, without extension. Node's own modules lie in the room "node". */
  target: string
  kind: 'code' | 'type' | 'lazy'
}

function locate(from: string, name: string): string | undefined {
  if (name.startsWith('.')) return posix.join(posix.dirname(from), name)
  if (name.startsWith('node:')) return name.replace(':', '/')
  return ROOMS.includes(name.slice(1).split('/')[0] ?? '') && name.startsWith('@') ? name.slice(1) : undefined
}

function importsOf(path: string, source: string): Import[] {
  const found = [
    ...[...source.matchAll(STATIC_IMPORT)].map(([, type, name]) => [name, type ? 'type' : 'code'] as const),
    ...[...source.matchAll(LAZY_IMPORT)].map(([, name]) => [name, 'lazy'] as const),
  ]
  return found.flatMap(([name = '', kind]) => {
    const target = locate(path, name)
    return target ? [{ target, kind }] : []
  })
}

function mayImport(path: string, { target, kind }: Import): boolean {
  const [room = '', other = ''] = [path.split('/')[0], target.split('/')[0]]
  const { code = [], types = [] } = BORDERS[room] ?? {}
  return other === room || code.includes(other) || (kind === 'type' && types.includes(other))
}

function findCircles(needs: Map<string, string[]>): string[] {
  const circles: string[] = []
  const done = new Set<string>()
  const visit = (path: string, way: string[]) => {
    if (way.includes(path)) circles.push(`A circle of imports: ${[...way.slice(way.indexOf(path)), path].join(' → ')}`)
    if (way.includes(path) || done.has(path)) return
    for (const next of needs.get(path) ?? []) visit(next, [...way, path])
    done.add(path)
  }
  for (const path of needs.keys()) visit(path, [])
  return circles
}

/** Takes sources by their paths from the project's root. Tests, and the `testing` folders, may import anything. */
export function findBorderFaults(sources: Map<string, string>): string[] {
  const fileOf = (target: string) => ['.ts', '.tsx', '/index.ts'].map((end) => target + end).find((p) => sources.has(p))
  const faults: string[] = []
  const needs = new Map<string, string[]>()
  for (const [path, source] of sources) {
    if (/\.test\.tsx?$|\/testing[/.]/.test(path)) continue
    const imports = importsOf(path, source)
    faults.push(...imports.filter((one) => !mayImport(path, one)).map((one) => `${path} may not import ${one.target}`))
    needs.set(
      path,
      imports.flatMap(({ target, kind }) => (kind === 'code' && fileOf(target)) || []),
    )
  }
  return [...faults, ...findCircles(needs)]
}
