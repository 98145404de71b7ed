import { cp } from 'node:fs/promises'
import { join, relative, sep } from 'node:path'
import type { Flavour } from '@shared/build-settings'
import { findProgram } from '../setup/commands.mjs'
import { ROOT } from '../setup/folders.mjs'
import { bundleForNode } from './bundle'
import { writeLauncher } from './launcher'

/** The folder that becomes an archive. */
export interface Stage {
  folder: string
  flavour: Flavour
}

export interface NodeProgram {
  name: string
  /** Source files by the name of their bundle. The one called "main" is started; others may be workers. */
  entries: { main: string } & Record<string, string>
  /** Packages that are copied, not bundled, each with a test for the files to take (paths inside it, with "/"). */
  packages?: Record<string, (path: string) => boolean>
  nodeOptions?: string[]
}

/** Stages the executable `<name>` and the folder `<name>.files` with its bundles and packages. Answers that folder. */
export async function stageNodeProgram(stage: Stage, program: NodeProgram): Promise<string> {
  const { name, entries, packages = {}, nodeOptions = [] } = program
  const files = join(stage.folder, `${name}.files`)
  await bundleForNode(stage.flavour, {
    entryPoints: entries,
    outdir: files,
    outExtension: { '.js': '.mjs' },
    external: Object.keys(packages),
  })
  for (const [packageName, isWanted] of Object.entries(packages)) {
    const source = join(ROOT, 'node_modules', packageName)
    const filter = (path: string) => path === source || isWanted(relative(source, path).replaceAll(sep, '/'))
    await cp(source, join(files, 'node_modules', packageName), { recursive: true, dereference: true, filter })
  }
  await writeLauncher(join(stage.folder, name), [process.execPath, ...nodeOptions], `${name}.files/main.mjs`)
  return files
}

/** The system's own ffmpeg, which its package manager keeps up to date, under the name that the application knows. */
export async function stageFfmpeg({ folder }: Pick<Stage, 'folder'>): Promise<void> {
  const ffmpeg = findProgram('ffmpeg')
  if (!ffmpeg) throw new Error('ffmpeg is not installed')
  // ffmpeg does not notice that the application was killed. Linux can be told to end it then.
  const setpriv = findProgram('setpriv')
  const guard = setpriv ? [setpriv, '--pdeathsig', 'KILL'] : []
  // This one may go, as with a conda environment. Then any other will do.
  const thisOrAny = ['sh', '-c', '[ -x "$0" ] && exec "$0" "$@"; exec ffmpeg "$@"', ffmpeg]
  const program = process.platform === 'win32' ? [ffmpeg] : thisOrAny
  await writeLauncher(join(folder, 'ffmpeg', 'ffmpeg'), [...guard, ...program])
}
