import { cpSync, existsSync, mkdirSync, readdirSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { tryConnect } from '../../common/single-instance'

export const PROFILE_FOLDER = 'browser'

const PATIENCE_MS = 5000

const PREFERENCES = {
  // The desktop's frame can be taken off from outside; one that the browser draws cannot.
  browser: { custom_chrome_frame: false, enable_spellchecking: false },
  autofill: { profile_enabled: false, credit_card_enabled: false },
  credentials_enable_service: false,
  translate: { enabled: false },
}

/** Readies the browser's own folder. The caller holds the instance lock, so no other copy is using it. */
export async function prepareProfile(profileDir: string): Promise<void> {
  const preferences = path.join(profileDir, 'Default', 'Preferences')
  if (!existsSync(preferences)) {
    mkdirSync(path.dirname(preferences), { recursive: true, mode: 0o700 })
    // Aside first: the empty file that a full disk leaves would count as done for ever.
    writeFileSync(`${preferences}.new`, JSON.stringify(PREFERENCES))
    renameSync(`${preferences}.new`, preferences)
  }

  // The browser of a killed run takes a moment to save and go; a new one would hand its window over to it.
  const deadline = Date.now() + PATIENCE_MS
  while (Date.now() < deadline) {
    const earlier = await tryConnect(path.join(profileDir, 'SingletonSocket'))
    if (!earlier) {
      // A lock left under another host name would be respected for ever.
      for (const name of ['SingletonLock', 'DevToolsActivePort']) rmSync(path.join(profileDir, name), { force: true })
      return keepSettings(profileDir)
    }
    earlier.destroy()
    await sleep(50)
  }
}

/**
 * The browser holds the user's settings, and throws them all away after nine writes in a row that a full disk refused.
 * Those of the last start then take their place.
 */
function keepSettings(profileDir: string): void {
  const storage = path.join(profileDir, 'Default', 'Local Storage', 'leveldb')
  const copy = path.join(profileDir, 'kept-settings')
  const [from, to] = holdsSettings(storage) ? [storage, copy] : [copy, storage]
  if (!holdsSettings(from)) return
  try {
    rmSync(`${to}.new`, { recursive: true, force: true })
    cpSync(from, `${to}.new`, { recursive: true })
    rmSync(to, { recursive: true, force: true })
    renameSync(`${to}.new`, to)
  } catch {
    // On a disk that is still full, the copy from before stays.
  }
}

/** An emptied storage has only its version in it, in some fifty bytes. */
function holdsSettings(folder: string): boolean {
  const names = existsSync(folder) ? readdirSync(folder) : []
  return names.some((name) => /\.(log|ldb)$/.test(name) && statSync(path.join(folder, name)).size > 500)
}
