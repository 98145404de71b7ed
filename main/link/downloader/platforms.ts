const KNOWN_PLATFORMS: [pattern: RegExp, platform: string][] = [
  [/youtube|^youtu$/, 'youtube'],
  [/bilibili/, 'bilibili'],
  [/tiktok|douyin/, 'tiktok'],
  [/twitter|^x$/, 'twitter'],
  [/spotify/, 'spotify'],
]

export function mapKnownPlatform(name?: string): string | undefined {
  const plain = name?.trim().toLowerCase() ?? ''
  return KNOWN_PLATFORMS.find(([pattern]) => pattern.test(plain))?.[1]
}

export function inferPlatformFromUrl(link: string): string | undefined {
  const host = URL.parse(link)
    ?.hostname.toLowerCase()
    .replace(/^www\./, '')
  return mapKnownPlatform(host) ?? (host || undefined)
}

/** The service behind a link: one that we know, else the link's host, else what the downloader calls it. */
export function resolvePlatformIdentifier(link: string, reported?: string): string | undefined {
  const name = reported?.trim().toLowerCase()
  return mapKnownPlatform(name) ?? inferPlatformFromUrl(link) ?? (name && name !== 'unknown' ? name : undefined)
}
