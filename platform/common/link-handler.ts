import { execFile } from 'node:child_process'
import { mkdir, readFile, writeFile } from 'node:fs/promises'
import path from 'node:path'
import { promisify } from 'node:util'
import type { StartOptions } from '../types/app'
import { xdgDataHome } from './paths'

type Identity = Pick<StartOptions, 'id' | 'name' | 'icon'>

/** Tells the desktop to start this command, with the link as its last argument, for links of the scheme. */
export async function registerLinkHandler(scheme: string, identity: Identity, command: string[]): Promise<void> {
  const run = promisify(execFile)
  if (process.platform === 'darwin') throw new Error('macOS hands links to application bundles only')
  if (process.platform === 'win32') {
    const key = `HKCU\\Software\\Classes\\${scheme}`
    // Whoever writes the link may close its quotes. Behind the marker, nothing of it counts as an option.
    const line = [...command, '--', '%1'].map((word) => `"${word}"`).join(' ')
    await run('reg', ['add', key, '/f', '/v', 'URL Protocol', '/d', ''])
    await run('reg', ['add', `${key}\\shell\\open\\command`, '/f', '/ve', '/d', line])
    return
  }
  const file = path.join(xdgDataHome(), 'applications', `${identity.id}.desktop`)
  const entry = desktopEntry(scheme, identity, command)
  if (entry === (await readFile(file, 'utf8').catch(() => undefined))) return
  await mkdir(path.dirname(file), { recursive: true })
  await run('xdg-mime', ['default', path.basename(file), `x-scheme-handler/${scheme}`])
  await writeFile(file, entry)
}

function desktopEntry(scheme: string, { name, icon }: Identity, command: string[]): string {
  // Escaped twice, as the format wants it: once as a quoted argument, once as a value. Plain words stay bare, because
  // xdg-open does not understand quotes.
  const quote = (word: string) =>
    /^[\w./-]+$/.test(word) ? word : `"${word.replace(/["`$\\]/g, '\\$&')}"`.replace(/[\\%]/g, '$&$&')
  return [
    '[Desktop Entry]',
    'Type=Application',
    `Name=${name}`,
    `Exec=${command.map(quote).join(' ')} %u`,
    ...(icon ? [`Icon=${icon}`] : []),
    `StartupWMClass=${name}`,
    `MimeType=x-scheme-handler/${scheme};`,
    'Categories=AudioVideo;Audio;',
    '',
  ].join('\n')
}
