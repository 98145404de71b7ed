import { existsSync, mkdirSync, renameSync, rmSync, writeFileSync } from 'node:fs'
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
      return
    }
    earlier.destroy()
    await sleep(50)
  }
}
