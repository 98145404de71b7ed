import { posix } from 'node:path'

/** What each room, or a folder of it, may import. `types` may be imported with `import type` only. */
const BORDERS: Record<string, { code: string[]; types?: string[] }> = {
  shared: { code: [] },
  platform: { code: ['shared', 'node'] },
  main: { code: ['shared', 'platform', 'node'] },
  bridge: { code: ['shared'] },
  renderer: { code: ['shared'], types: ['main'] },
  programs: { code: ['shared', 'platform/linux', 'node'] },
}

export const ROOMS = Object.keys(BORDERS)

/** The folders of two rooms, from the lowest floor up. Each may import from its own floor and those below it. */
const FLOORS: Record<string, string[][]> = {
  main: [
    ['core'],
    ['network'],
    ['converter'],
    ['models'],
    ['engines'],
    ['library'],
    ['account'],
    ['files'],
    ['windows'],
    ['capture'],
    ['live'],
    ['translation'],
    ['ai'],
    ['dictation'],
    ['link'],
    ['watch'],
    ['benchmark'],
    ['shell'],
    ['devtools'],
    ['ipc'],
    ['start-up'],
    ['index'],
  ],
  renderer: [
    ['styles'],
    ['config'],
    ['ipc', 'utils', 'services', 'store', 'components'],
    ['features'],
    ['windows'],
    ['pages'],
  ],
}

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
  const isOpen = code.some((place) => `${target}/`.startsWith(`${place}/`))
  return other === room || isOpen || (kind === 'type' && types.includes(other))
}

/** Reads what an import says about floors: types and lazy imports count too. */
function climbs(path: string, target: string): string | undefined {
  const [room = '', folder = ''] = path.split('/')
  const [other, lower = ''] = target.split('/')
  const floors = FLOORS[room]
  if (!floors) return undefined
  const floorOf = (name: string) => floors.findIndex((names) => names.includes(name.replace(/\.tsx?$/, '')))
  if (floorOf(folder) < 0) return `${room}/${folder} has no floor in scripts/borders.ts`
  return other === room && floorOf(lower) > floorOf(folder) ? `${path} may not import ${target}, a floor up` : undefined
}

/** The feature that a file of the pages belongs to. */
const featureOf = (path: string) => /^renderer\/features\/[^/]+/.exec(path)?.[0]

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
  const features = new Map<string, string[]>()
  for (const [path, source] of sources) {
    if (/\.test\.tsx?$|\/testing[/.]/.test(path)) continue
    const imports = importsOf(path, source)
    faults.push(...imports.filter((one) => !mayImport(path, one)).map((one) => `${path} may not import ${one.target}`))
    faults.push(...imports.flatMap(({ target }) => climbs(path, target) ?? []))
    const feature = featureOf(path)
    const others = imports.flatMap(({ target }) => featureOf(target) ?? []).filter((other) => other !== feature)
    if (feature) features.set(feature, [...(features.get(feature) ?? []), ...others])
    needs.set(
      path,
      imports.flatMap(({ target, kind }) => (kind !== 'lazy' && fileOf(target)) || []),
    )
  }
  return [...new Set([...faults, ...findCircles(needs), ...findCircles(features)])]
}
