/*
 * Opens links and files, shows files in their folder and moves them to the trash, by starting the
 * desktop's own programs. Each action checks its target first, then run picks the command for the
 * platform and waits for its outcome. Openers count as successful after a short time, but the
 * trash command has to finish.
 */
import { spawn } from 'node:child_process'
import { access } from 'node:fs/promises'
import path from 'node:path'
import type { Shell } from '../types/services'

/** An opener may live as long as what it opened. One that has not failed by now has worked. */
const OPENING_MS = 2000

export const isWebLink = (url: string) => /^(https?|mailto):$/.test(URL.parse(url)?.protocol ?? '')

export type ShellTask = 'link' | 'open' | 'reveal' | 'trash'

/**
 * Folders and files need different methods. The literal path keeps brackets in a name from acting
 * as wildcards.
 */
const RECYCLE = `Add-Type -AssemblyName Microsoft.VisualBasic
$delete = if (Test-Path -LiteralPath $env:QM_TARGET -PathType Container) { 'DeleteDirectory' } else { 'DeleteFile' }
[Microsoft.VisualBasic.FileIO.FileSystem]::$delete($env:QM_TARGET, 'OnlyErrorDialogs', 'SendToRecycleBin')`

const FINDER_DELETE = `on run {target}
set found to POSIX file target as alias
tell application "Finder" to delete found
end run`

/** The target is always an argument of its own (for PowerShell, a variable), never part of a script. */
function shellCommand(platform: NodeJS.Platform, task: ShellTask, target: string): string[] {
  const commands: Record<string, Record<ShellTask, string[]>> = {
    darwin: {
      link: ['open', target],
      open: ['open', target],
      reveal: ['open', '-R', target],
      trash: ['osascript', '-e', FINDER_DELETE, target],
    },
    win32: {
      link: ['rundll32', 'url.dll,FileProtocolHandler', target],
      open: ['explorer', target],
      reveal: ['explorer', '/select,', target],
      trash: ['powershell', '-NoProfile', '-Command', RECYCLE],
    },
  }
  const linux = {
    link: ['xdg-open', target],
    open: ['xdg-open', target],
    reveal: ['xdg-open', path.posix.dirname(target)],
    trash: ['gio', 'trash', target],
  }
  // Platforms without a row of their own get the Linux commands.
  return (commands[platform] ?? linux)[task]
}

function run(task: ShellTask, target: string): Promise<void> {
  const [command = '', ...args] = shellCommand(process.platform, task, target)
  return new Promise((resolve, reject) => {
    const env = { ...process.env, QM_TARGET: target }
    // Openers are detached, so that what they open need not end with this application.
    const child = spawn(command, args, { detached: task !== 'trash', stdio: 'ignore', env })
    // No timer for the trash: success may be reported only once the program has ended well. For
    // the others, a failure after the timer changes nothing, as the promise is settled.
    const timer = task === 'trash' ? undefined : setTimeout(resolve, OPENING_MS)
    child.on('error', reject).on('exit', (code) => {
      clearTimeout(timer)
      // Explorer ends with 1 whatever happened.
      if (code === 0 || command === 'explorer') resolve()
      else reject(new Error(`The desktop could not do this: ${command} ended with code ${code}`))
    })
  })
}

/** An absolute path cannot be mistaken for an option or an address. */
async function existing(file: string): Promise<string> {
  await access(file)
  return path.resolve(file)
}

export function createShell(revealInFileManager: (file: string) => Promise<void>): Shell {
  return {
    async openExternal(url) {
      if (!isWebLink(url)) throw new Error('Only http, https and mailto links are opened')
      // Passes on the parsed form of the address, not the text as it came.
      await run('link', new URL(url).href)
    },
    openPath: async (file) => run('open', await existing(file)),
    trashItem: async (file) => run('trash', await existing(file)),
    async showItemInFolder(file) {
      const target = await existing(file)
      // The reveal command runs only if the given function rejects.
      await revealInFileManager(target).catch(() => run('reveal', target))
    },
  }
}
