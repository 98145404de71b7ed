/*
 * Keeps short texts under a key, either encrypted in the configuration or, where encryption is not
 * available, in a map that ends with the process. The stored record is parsed on first use and
 * then served from memory. Edits of it pass through `change`, which works on a copy under a lock
 * and replaces the one in memory only after the store was written.
 */
import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { configStore } from '@main/core/config-store'
import { writeFileAtomic } from '@main/core/files'
import { KeyedLock } from '@main/core/keyed-lock'
import { LOG } from '@main/core/logger'
import { secrets } from '@platform'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { CredentialStorageState } from '@shared/types/download-config'

const CREDENTIALS_STORE_KEY = 'credentials'

/** Keys with their encrypted values in base64. None when the text is not what we once wrote. */
function parseCredentials(stored: unknown): Map<string, string> | undefined {
  try {
    // A store that holds nothing yet reads as an empty record, not as an unreadable one.
    const record: unknown = JSON.parse(String(stored ?? '{}'))
    if (typeof record !== 'object' || !record || Array.isArray(record)) throw new Error('Not a record')
    return new Map(Object.entries(record))
  } catch (error) {
    LOG.warn('[CredentialService] Failed to parse persisted credentials', { error: tryGetErrorMessage(error) })
    return undefined
  }
}

/** Small secrets, encrypted in the configuration file; where nothing can encrypt, in memory only. */
export class CredentialService {
  private readonly memoryCredentials = new Map<string, string>()
  private readonly lock = new KeyedLock()
  private persistedCredentials?: Map<string, string>
  private isUnreadable = false
  /**
   * Unset until `get` or `set` first needs it, then fixed for the life of the instance. Until then
   * `getStorageState` reports encryption as available.
   */
  private canEncrypt?: boolean

  has(key: string): boolean {
    // Looks only for an entry and decrypts nothing, so it can be true where `get` fails to decrypt
    // and gives undefined.
    return this.memoryCredentials.has(key) || Boolean(this.getPersistedCredentials().get(key))
  }

  async get(key: string): Promise<string | undefined> {
    if (!this.ensureStorageState()) return this.memoryCredentials.get(key)
    const encrypted = this.getPersistedCredentials().get(key)
    try {
      return encrypted && secrets.decryptString(Buffer.from(encrypted, 'base64'))
    } catch (error) {
      LOG.warn('[CredentialService] Failed to decrypt credential', { key, error: tryGetErrorMessage(error) })
      return undefined
    }
  }

  /** An empty value deletes. */
  async set(key: string, value: string): Promise<void> {
    if (!key) return
    if (!value) await this.delete(key)
    else if (this.ensureStorageState())
      await this.change((all) => all.set(key, secrets.encryptString(value).toString('base64')))
    else this.memoryCredentials.set(key, value)
  }

  async delete(key: string): Promise<void> {
    this.memoryCredentials.delete(key)
    // Without a stored entry there is nothing to write, and the configuration stays untouched.
    if (this.getPersistedCredentials().has(key)) await this.change((all) => all.delete(key))
  }

  getStorageState(): CredentialStorageState {
    const isEncryptionAvailable = this.canEncrypt ?? true
    return { isEncryptionAvailable, persistence: isEncryptionAvailable ? 'secure' : 'memory' }
  }

  private ensureStorageState(): boolean {
    this.canEncrypt ??= secrets.isEncryptionAvailable()
    return this.canEncrypt
  }

  private getPersistedCredentials(): Map<string, string> {
    if (!this.persistedCredentials) {
      const credentials = parseCredentials(configStore.getValue(CREDENTIALS_STORE_KEY))
      // Remembered because the empty map that takes the record's place looks like a store without
      // entries, and the next write would replace the old text.
      this.isUnreadable = !credentials
      this.persistedCredentials = credentials ?? new Map()
    }
    return this.persistedCredentials
  }

  private change(edit: (credentials: Map<string, string>) => void): Promise<void> {
    // One lock key for all credentials, since they share one record: two edits at once would each
    // start from the same state, and the later write would lose the earlier one.
    return this.lock.run(CREDENTIALS_STORE_KEY, async () => {
      const credentials = new Map(this.getPersistedCredentials())
      edit(credentials)
      if (this.isUnreadable) {
        // What we cannot read may still be mended by hand, so it moves to a file of its own first.
        const copy = join(CONFIG.dirs.appDir, `credentials.unreadable-${Date.now()}.txt`)
        // If this copy cannot be written, the error leaves `change` before the store is touched,
        // and the mark stays for the next attempt. Mode 0o600 lets only the owner read and write
        // the file.
        await writeFileAtomic(copy, JSON.stringify(configStore.getValue(CREDENTIALS_STORE_KEY)), 0o600)
        this.isUnreadable = false
      }
      // An emptied record is stored as null, which `parseCredentials` reads as empty again.
      const text = credentials.size > 0 ? JSON.stringify(Object.fromEntries(credentials)) : null
      configStore.setValue(CREDENTIALS_STORE_KEY, text)
      this.persistedCredentials = credentials
    })
  }
}

export const credentialService = new CredentialService()
