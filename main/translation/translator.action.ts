/*
 * Offers a method per network translator and manages the stored service keys. The translating
 * methods hold no logic of their own: they pick the service constant, merge the target language
 * into the options and hand over to `translateByCloud`. Keys are not passed in by these methods;
 * they are stored, read and fingerprinted through the functions of `service-keys`.
 */
import { type KeyedService, TranslateService } from '@shared/translation/services'
import { fingerprintOfServiceKey, readServiceKey, storeServiceKey } from './cloud/service-keys'
import { type CloudOptions, translateByCloud } from './cloud/translate'

/**
 * Narrows what callers of `google`, `bing` and `microsoft` may pass to the time limit and the
 * abort signal; the languages are parameters of their own there.
 */
type Timeout = Pick<CloudOptions, 'timeoutMs' | 'signal'>

/** The seven services on the network, and the user's keys for four of them. */
export class TranslatorAction {
  google(texts: string[], to: string, from?: string, options?: Timeout): Promise<string[]> {
    // `to` and `from` follow the spread, so they win over fields of the same name in `options`.
    // Missing `options` spread to nothing.
    return translateByCloud(TranslateService.Google, texts, { ...options, to, from })
  }

  bing(texts: string[], to: string, from?: string, options?: Timeout): Promise<string[]> {
    return translateByCloud(TranslateService.Bing, texts, { ...options, to, from })
  }

  microsoft(texts: string[], to: string, from?: string, options?: Timeout): Promise<string[]> {
    return translateByCloud(TranslateService.Microsoft, texts, { ...options, to, from })
  }

  /**
   * Takes the full `CloudOptions`, as do the three methods below. Everything in them goes through
   * unchanged except `to`, which the parameter overrides.
   */
  googleCloud(texts: string[], to: string, options?: CloudOptions): Promise<string[]> {
    return translateByCloud(TranslateService.GoogleCloud, texts, { ...options, to })
  }

  deepl(texts: string[], to: string, options?: CloudOptions): Promise<string[]> {
    return translateByCloud(TranslateService.DeepL, texts, { ...options, to })
  }

  yandex(texts: string[], to: string, options?: CloudOptions): Promise<string[]> {
    return translateByCloud(TranslateService.Yandex, texts, { ...options, to })
  }

  azure(texts: string[], to: string, options?: CloudOptions): Promise<string[]> {
    return translateByCloud(TranslateService.MicrosoftAzure, texts, { ...options, to })
  }

  /** An empty key removes the stored one. */
  storeServiceKey(service: KeyedService, key: string): Promise<void> {
    return storeServiceKey(service, key)
  }

  /**
   * Answers yes or no, so a caller that needs no more than that does not receive the key itself.
   */
  async hasServiceKey(service: KeyedService): Promise<boolean> {
    return (await readServiceKey(service)) !== ''
  }

  /** For showing and copying only. */
  readServiceKey(service: KeyedService): Promise<string> {
    return readServiceKey(service)
  }

  /** Changes with the key and does not reveal it. Empty without a key. */
  getServiceKeyFingerprint(service: KeyedService): Promise<string> {
    return fingerprintOfServiceKey(service)
  }
}

export const translatorAction = new TranslatorAction()
