import type { Feed } from './feed-schema'
import { VERSION } from './version-pattern'

const FEED_TIMEOUT_MS = 30_000
const LOOPBACK_HOSTS = ['127.0.0.1', 'localhost', '[::1]']

export type UpdateFile = Feed['files'][string]

export interface UpdateInfo extends Omit<Feed, 'files'> {
  /** Absent when the release has nothing for this machine. */
  file?: UpdateFile
}

/** The feed vouches for the update with its checksum, so nobody on the way may be able to change it. */
function assertTamperProof(address: string): void {
  const { protocol, hostname } = new URL(address)
  if (protocol === 'https:' || (protocol === 'http:' && LOOPBACK_HOSTS.includes(hostname))) return
  throw new Error('The update feed must be served over https')
}

export async function readReleaseFeed(feedUrl: string, machine: string): Promise<UpdateInfo> {
  assertTamperProof(feedUrl)
  const response = await fetch(feedUrl, { signal: AbortSignal.timeout(FEED_TIMEOUT_MS) })
  const finalUrl = response.url || feedUrl
  assertTamperProof(finalUrl)
  if (!response.ok) throw new Error(`The update feed answered ${response.status}`)
  // The validator is large, and most builds have no feed.
  const { feedSchema } = await import('./feed-schema')
  const feed = feedSchema.safeParse(await response.json().catch(() => undefined))
  if (!feed.success) throw new Error('The update feed cannot be read')
  const { files, ...release } = feed.data
  const file = files[machine]
  return { ...release, file: file && { ...file, url: new URL(file.url, finalUrl).href } }
}

/** A pre-release ("1.2.0-beta.1") comes before its release. */
export function isNewerVersion(candidate: string, current: string): boolean {
  const [a, b] = [VERSION.exec(candidate), VERSION.exec(current)]
  if (!a || !b) return false
  for (const part of [1, 2, 3]) {
    if (Number(a[part]) !== Number(b[part])) return Number(a[part]) > Number(b[part])
  }
  if (!a[4] || !b[4]) return Boolean(b[4])
  return a[4].localeCompare(b[4], 'en', { numeric: true }) > 0
}
