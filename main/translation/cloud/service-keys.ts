import { createHash } from 'node:crypto'
import { credentialService } from '@main/network/credential.service'
import { type KeyedService, TranslateService } from '@shared/translation/services'

const CREDENTIALS: Record<KeyedService, string> = {
  [TranslateService.GoogleCloud]: 'translator.apiKey.google-cloud',
  [TranslateService.Yandex]: 'translator.apiKey.yandex',
  [TranslateService.DeepL]: 'translator.apiKey.deepl',
  [TranslateService.MicrosoftAzure]: 'translator.apiKey.microsoft-azure',
}

function credentialOf(service: KeyedService): string {
  if (!Object.hasOwn(CREDENTIALS, service)) throw new Error(`This service takes no key: ${service}`)
  return CREDENTIALS[service]
}

/** Empty when there is none, or when it can no longer be decrypted. */
export const readServiceKey = async (service: KeyedService) =>
  (await credentialService.get(credentialOf(service))) ?? ''

/** An empty key removes the stored one. */
export const storeServiceKey = (service: KeyedService, key: string) =>
  credentialService.set(credentialOf(service), String(key ?? '').trim())

/** Tells two keys apart without giving either away. Empty without a key. */
export async function fingerprintOfServiceKey(service: KeyedService): Promise<string> {
  const key = await readServiceKey(service)
  return key && createHash('sha256').update(`quillmere:${service}:${key}`).digest('hex')
}
