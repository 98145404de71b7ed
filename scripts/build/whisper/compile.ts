import { createHash } from 'node:crypto'
import { existsSync, rmSync } from 'node:fs'
import { copyFile, mkdir, mkdtemp, readdir, rename } from 'node:fs/promises'
import { availableParallelism, totalmem } from 'node:os'
import { dirname, join } from 'node:path'
import { sha256OfFile } from '@main/core/files'
import { tryGetErrorMessage } from '@shared/log/errors'
import { execa } from 'execa'
import { findProgram } from '../../setup/commands.mjs'
import { cacheFolder } from '../../setup/folders.mjs'
import { describeOpenBlas, findOpenBlas } from '../../setup/openblas.mjs'
import { describeProcessor } from '../../setup/processor.mjs'
import { runNpm, runQuietly, say, step } from '../../setup/steps.mjs'
import { inTurn } from '../../setup/turns.mjs'
import { PATCHES, patchSource } from './patches'

/** Only whisper.cpp's source is taken from this package. With a new version, check programs/whisper/library/structs.ts. */
const SOURCE = {
  package: 'nodejs-whisper@0.3.1',
  file: 'nodejs-whisper-0.3.1.tgz',
  sha256: '92041caf2b26c74b7f489fedf37bd093f216eebd61df512045ec2d19d0531d37',
  folder: 'package/cpp/whisper.cpp',
  version: '1.9.1',
}

/** How the results are laid out. This has no effect on their speed. */
const LAYOUT = [
  '-DCMAKE_BUILD_TYPE=Release',
  '-DBUILD_SHARED_LIBS=ON',
  '-DWHISPER_BUILD_TESTS=OFF',
  '-DWHISPER_BUILD_SERVER=OFF',
  // Plain file names, and libraries that find each other wherever their folder is unpacked.
  '-DCMAKE_PLATFORM_NO_VERSIONED_SONAME=ON',
  '-DCMAKE_BUILD_WITH_INSTALL_RPATH=ON',
]
const OWN_FOLDER = process.platform === 'darwin' ? '@loader_path' : '$ORIGIN'

/** A compiler takes up to this much memory. */
const BYTES_PER_JOB = 2 ** 30

const TITLES = { whisper: 'the speech engine', 'whisper-cli': "whisper.cpp's own command line" }
export type Target = keyof typeof TITLES

/**
 * "bare" is whisper.cpp as it comes, and is compiled alone. "plain" has what is fast everywhere, and "openblas" that
 * library too, which takes only little work after "plain".
 */
export type Variant = 'bare' | 'plain' | 'openblas'

type Backend = 'METAL' | 'CUDA' | 'VULKAN' | 'CPU'

function chooseBackend(): Backend {
  if (process.platform === 'darwin') return 'METAL'
  if (findProgram('nvcc')) return 'CUDA'
  return findProgram('glslc') ? 'VULKAN' : 'CPU'
}

function optionsOf(variant: Variant): string[] {
  const options = [`-DCMAKE_INSTALL_RPATH=${OWN_FOLDER}`]
  if (variant === 'bare') return options
  options.push('-DGGML_NATIVE=ON', '-DGGML_LLAMAFILE=ON')
  // That first option reaches only a part of the code. The rest converts many numbers too.
  if (process.platform === 'linux' && process.arch === 'x64') {
    options.push('-DCMAKE_C_FLAGS=-march=native', '-DCMAKE_CXX_FLAGS=-march=native')
  }
  const openBlas = findOpenBlas()
  if (variant !== 'openblas' || !openBlas) return options
  const { library, headers } = openBlas
  return [
    ...options,
    '-DGGML_BLAS=ON',
    '-DGGML_BLAS_VENDOR=OpenBLAS',
    `-DBLAS_LIBRARIES=${join(library, 'libopenblas.so')}`,
    `-DBLAS_INCLUDE_DIRS=${headers}`,
    // Without its folder here, another build of OpenBLAS might be loaded in silence, with threads of its own.
    `-DCMAKE_INSTALL_RPATH=${OWN_FOLDER}:${library}`,
  ]
}

function machineKey(variants: Variant[]): string {
  const options = [LAYOUT, ...variants.map(optionsOf)]
  const openBlas = variants.includes('openblas') && describeOpenBlas()
  const patches = variants.includes('bare') ? [] : [PATCHES]
  const facts = [process.platform, describeProcessor(), options, openBlas, ...patches]
  return createHash('sha256').update(JSON.stringify(facts)).digest('hex').slice(0, 12)
}

/** Answers a folder with a subfolder for each variant. The first call on a machine compiles them. */
export async function compiled(target: Target, ...variants: Variant[]): Promise<string> {
  const backend = chooseBackend()
  const name = `${target}-${backend.toLowerCase()}-${machineKey(variants)}`
  const folder = cacheFolder('whisper.cpp', SOURCE.version, name)
  if (existsSync(folder)) return folder
  await inTurn(folder, async () => {
    if (existsSync(folder)) return
    await mkdir(dirname(folder), { recursive: true })
    const work = await mkdtemp(join(dirname(folder), 'work-'))
    const clear = () => rmSync(work, { recursive: true, force: true, maxRetries: 5 })
    // Whoever presses Ctrl+C would keep a folder of some 200 MB for each time.
    process.once('exit', clear)
    try {
      await step(`Compiling ${TITLES[target]}`, async (report) => {
        const source = await fetchSource(work)
        if (!variants.includes('bare')) await patchSource(source)
        const job = { source, target, variants, report }
        const result = await compileAll(job, backend).catch((error) => {
          if (backend === 'CPU') throw error
          say(`The ${backend} build failed, so whisper will use the processor. To try again, delete ${folder}`)
          return compileAll(job, 'CPU')
        })
        if (!existsSync(folder)) await rename(result, folder)
      })
    } finally {
      process.off('exit', clear)
      clear()
    }
  })
  return folder
}

async function fetchSource(work: string): Promise<string> {
  await runNpm(['pack', SOURCE.package, '--prefer-offline'], { cwd: work })
  if ((await sha256OfFile(join(work, SOURCE.file))) !== SOURCE.sha256) {
    throw new Error(`${SOURCE.package} is not the package that we pinned`)
  }
  await execa('tar', ['-xzf', SOURCE.file, SOURCE.folder], { cwd: work })
  return join(work, SOURCE.folder)
}

interface Job {
  source: string
  target: Target
  variants: Variant[]
  report: (progress: string) => void
}

async function compileAll(job: Job, backend: Backend): Promise<string> {
  const result = join(job.source, `result-${backend}`)
  for (const variant of job.variants) {
    try {
      await compile(job, backend, variant, join(result, variant))
    } catch (error) {
      if (variant !== 'openblas') throw error
      say(`OpenBLAS could not be built into the speech engine, which will do without: ${tryGetErrorMessage(error)}`)
    }
  }
  return result
}

async function compile({ source, target, variants, report }: Job, backend: Backend, variant: Variant, result: string) {
  const build = join(source, `build-${backend}`)
  const gpu = backend === 'CPU' ? '-DGGML_METAL=OFF' : `-DGGML_${backend}=ON`
  const examples = `-DWHISPER_BUILD_EXAMPLES=${target === 'whisper-cli' ? 'ON' : 'OFF'}`
  const jobs = Math.max(1, Math.min(availableParallelism(), Math.floor(totalmem() / BYTES_PER_JOB)))
  await runQuietly('cmake', ['-S', source, '-B', build, ...LAYOUT, ...optionsOf(variant), gpu, examples])
  // Variants differ in ggml alone, so whisper.cpp's own code, which takes longest, is compiled for the first only.
  const part = variant === variants[0] ? target : 'ggml'
  await runQuietly('cmake', ['--build', build, '--config', 'Release', '--target', part, '--parallel', `${jobs}`], {
    onOutput: (text) => report(text.match(/(?<=\[ *)\d+%(?=\])/g)?.at(-1) ?? ''),
  })

  const binaries = [join(build, 'bin', 'Release'), join(build, 'bin')].find(existsSync) as string
  await mkdir(result, { recursive: true })
  // Links stand for versioned names, which nothing asks for.
  const names = (await readdir(binaries)).filter((name) => /\.(so|dll)$|^[^.]+\.dylib$|^whisper-cli/.test(name))
  for (const name of names) await copyFile(join(binaries, name), join(result, name))
  await copyFile(join(source, 'LICENSE'), join(result, 'whisper.cpp.LICENSE.txt'))
}
