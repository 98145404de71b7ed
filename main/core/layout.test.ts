/*
 * Checks one path from the static resources and one from the data folder per platform; the
 * separators must be those of the platform asked for, whatever system runs the test.
 */
import { expect, test } from 'vitest'
import { programLayout } from './layout'

test.each([
  ['linux', '/d', '/s/linux/lib-x64.zip', '/d/scripts/whisper-scripts/quillmere-transcribe'],
  ['darwin', '/d', '/s/mac/lib-x64.zip', '/d/scripts/whisper-scripts/quillmere-transcribe'],
  ['win32', 'C:\\d', '\\s\\win\\lib-x64.zip', 'C:\\d\\scripts\\whisper-scripts-cuda\\quillmere-transcribe.exe'],
] as const)('on %s', (platform, appDir, archive, cudaRunner) => {
  const { libs, whisperCpp } = programLayout({
    platform,
    arch: 'x64',
    appDir,
    staticResources: '/s',
    modelServerUrl: '',
  })
  expect([libs.resourcesPath, whisperCpp.mainBinPath.CUDA]).toEqual([archive, cudaRunner])
})
