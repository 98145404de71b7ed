import { createCipheriv, createDecipheriv, randomBytes, randomUUID } from 'node:crypto'
import { existsSync, linkSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import path from 'node:path'
import type { Secrets } from '../types/services'
import type { HostLog } from './app-events'

/** One entry of the desktop's secret store. Both methods throw when there is no store, or it stays locked. */
export interface StoreEntry {
  getPassword(): string | null
  setPassword(password: string): void
}

export const KEY_FILE = 'secret.key'

/** The first byte of an encrypted text names where its key lives, so it can be read whichever place is used today. */
const IN_STORE = 1
const IN_FILE = 2
const KEY_BYTES = 32
const NONCE_BYTES = 12
const TAG_BYTES = 16
const CIPHER = 'aes-256-gcm'

export function openDesktopStore(): StoreEntry {
  // Without a session bus the library would settle for the kernel's keyring, which forgets everything at a restart.
  const { Entry } = createRequire(import.meta.url)('@napi-rs/keyring') as typeof import('@napi-rs/keyring')
  return new Entry('Quillmere', 'encryption-key', { linux: { store: 'secret-service' } })
}

export class KeyedSecrets implements Secrets {
  private storeKey?: Buffer
  private hasNoStore = false

  constructor(
    private readonly userData: () => string,
    private readonly openStore: () => StoreEntry,
    private readonly log: HostLog,
  ) {}

  isEncryptionAvailable(): boolean {
    try {
      this.keyForWriting()
      return true
    } catch {
      return false
    }
  }

  encryptString(text: string): Buffer {
    const [place, key] = this.keyForWriting()
    const nonce = randomBytes(NONCE_BYTES)
    const cipher = createCipheriv(CIPHER, key, nonce)
    return Buffer.concat([Buffer.of(place), nonce, cipher.update(text, 'utf8'), cipher.final(), cipher.getAuthTag()])
  }

  decryptString(encrypted: Buffer): string {
    const place = encrypted[0]
    const textStart = 1 + NONCE_BYTES
    if ((place !== IN_STORE && place !== IN_FILE) || encrypted.length < textStart + TAG_BYTES) {
      throw new Error('This is not an encrypted secret')
    }
    const key = place === IN_STORE ? this.readStoreKey() : readFileSync(this.keyFile)
    if (!key) throw new Error('The key of this secret is gone')
    const decipher = createDecipheriv(CIPHER, key, encrypted.subarray(1, textStart))
    decipher.setAuthTag(encrypted.subarray(-TAG_BYTES))
    return Buffer.concat([decipher.update(encrypted.subarray(textStart, -TAG_BYTES)), decipher.final()]).toString()
  }

  private keyForWriting(): [place: number, key: Buffer] {
    if (!this.hasNoStore) {
      try {
        return [IN_STORE, this.readStoreKey() ?? this.createStoreKey()]
      } catch (error) {
        this.hasNoStore = true
        const message = 'This desktop has no secret store. Secrets are encrypted with a key file, which is weaker'
        this.log.logAbsence('secrets.key-file', message, error)
      }
    }
    if (!existsSync(this.keyFile)) this.createKeyFile()
    return [IN_FILE, readFileSync(this.keyFile)]
  }

  private readStoreKey(): Buffer | undefined {
    if (!this.storeKey) {
      const stored = this.openStore().getPassword()
      if (stored) this.storeKey = Buffer.from(stored, 'base64')
    }
    return this.storeKey
  }

  private createStoreKey(): Buffer {
    const key = randomBytes(KEY_BYTES)
    this.openStore().setPassword(key.toString('base64'))
    this.storeKey = key
    return key
  }

  private get keyFile(): string {
    return path.join(this.userData(), KEY_FILE)
  }

  /** A link, unlike a rename, never replaces a key that is there; and half a key is never seen. */
  private createKeyFile(): void {
    const aside = `${this.keyFile}.${randomUUID()}`
    mkdirSync(path.dirname(aside), { recursive: true })
    try {
      writeFileSync(aside, randomBytes(KEY_BYTES), { mode: 0o600, flush: true })
      linkSync(aside, this.keyFile)
    } finally {
      rmSync(aside, { force: true })
    }
  }
}
