import { copyFile, mkdir, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { execa } from 'execa'
import { cacheFolder, ROOT } from '../setup/folders.mjs'

const quoted = (text: string) => `'${text.replaceAll("'", `'\\''`)}'`

/** `exec` makes the program take the launcher's place, so that its process id and signals are the launcher's. */
async function writeShellLauncher(path: string, command: string[], fileBeside?: string): Promise<void> {
  const words = [...command.map(quoted), ...(fileBeside ? [`"$(dirname "$0")"/${quoted(fileBeside)}`] : [])]
  await writeFile(path, `#!/bin/sh\nexec ${words.join(' ')} "$@"\n`, { mode: 0o755 })
}

async function writeWindowsLauncher(path: string, command: string[], fileBeside = ''): Promise<void> {
  const build = cacheFolder('windows-launcher')
  await execa('cmake', ['--fresh', '-S', join(ROOT, 'scripts', 'build', 'windows-launcher'), '-B', build])
  await execa('cmake', ['--build', build, '--config', 'Release'])
  await copyFile(join(build, 'launcher.exe'), `${path}.exe`)
  await writeFile(`${path}.launch`, `${command.map((word) => `"${word}"`).join(' ')}\n${fileBeside}`, 'utf16le')
}

/** Makes an executable that runs `command`, then a file that lies beside it, then its own arguments. */
export async function writeLauncher(path: string, command: string[], fileBeside?: string): Promise<void> {
  await mkdir(dirname(path), { recursive: true })
  await (process.platform === 'win32' ? writeWindowsLauncher : writeShellLauncher)(path, command, fileBeside)
}
