import { BUILD } from '@shared/build-settings'

/** A service's address. One setting sends all of them to another place, for tests. */
export function serviceUrl(address: string): URL {
  const url = new URL(address)
  return BUILD.translatorUrl ? new URL(url.pathname + url.search, BUILD.translatorUrl) : url
}
