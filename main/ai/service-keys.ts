import { credentialService } from '@main/network/credential.service'

const credentialOf = (serviceId: number) => `aiService.apiKey.${serviceId}`

interface BoundKey {
  key: string
  /** The only place that the key may be sent to: where it was meant to go when it was typed. */
  origin: string
}

/** Undefined for a text that is no address. */
export function originOf(baseUrl: string): string | undefined {
  try {
    return new URL(baseUrl.trim()).origin
  } catch {
    return undefined
  }
}

/** None when nothing is stored, and when it can no longer be decrypted. */
async function read(serviceId: number): Promise<BoundKey | undefined> {
  const stored = await credentialService.get(credentialOf(serviceId))
  if (!stored) return undefined
  try {
    const { key, origin }: Partial<BoundKey> = JSON.parse(stored)
    return typeof key === 'string' && typeof origin === 'string' ? { key, origin } : undefined
  } catch {
    return undefined
  }
}

/** The API keys of the AI services, each together with the origin that it was typed for. */
export const serviceKeys = {
  /** Only for showing or copying it: whoever sends a key asks `readFor`. */
  async read(serviceId: number): Promise<string | undefined> {
    return (await read(serviceId))?.key
  },

  async readFor(serviceId: number, address: string): Promise<string | undefined> {
    const bound = await read(serviceId)
    return bound && bound.origin === originOf(address) ? bound.key : undefined
  },

  async has(serviceId: number): Promise<boolean> {
    return (await read(serviceId)) !== undefined
  },

  /** An empty key removes the stored one. */
  async store(serviceId: number, typedKey: string, baseUrl: string): Promise<void> {
    const key = typedKey.trim()
    const bound: BoundKey = { key, origin: originOf(baseUrl) ?? '' }
    await credentialService.set(credentialOf(serviceId), key && JSON.stringify(bound))
  },

  remove: (serviceId: number) => credentialService.delete(credentialOf(serviceId)),
}
