import { existsSync, readdirSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { findProgram } from './commands.mjs'

/** Debian's package of the build on OpenMP. The other builds bring threads of their own, beside the speech engine's. */
export const OPENBLAS_PACKAGE = 'libopenblas-openmp-dev'

/** OpenBLAS speeds up the speech engine where no graphics card does. macOS has such a library built in. */
export const wantsOpenBlas = () => process.platform === 'linux' && !findProgram('nvcc', 'glslc')

/** Its folders, if it is installed. */
export function findOpenBlas() {
  const places = existsSync('/usr/lib') ? readdirSync('/usr/lib').filter((name) => name.endsWith('-linux-gnu')) : []
  const found = places
    .map((place) => ({
      library: join('/usr/lib', place, 'openblas-openmp'),
      headers: join('/usr/include', place, 'openblas-openmp'),
    }))
    .find(({ library, headers }) => existsSync(join(library, 'libopenblas.so')) && existsSync(join(headers, 'cblas.h')))
  return wantsOpenBlas() ? found : undefined
}

/** Changes with whatever can change its results or its speed. */
export function describeOpenBlas() {
  const found = findOpenBlas()
  if (!found) return undefined
  const { size, mtimeMs } = statSync(join(found.library, 'libopenblas.so'))
  const settings = Object.entries(process.env).filter(([name]) => name.startsWith('OPENBLAS_'))
  return [found.library, size, mtimeMs, settings.sort()]
}
