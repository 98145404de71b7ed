export const DEEP_LINK_PROTOCOL = 'quillmere'

export enum DeepLinkOriginEvent {
  Login = 'quillmere://login',
}

export type DeepLink =
  | { type: 'invalid'; reason: 'missing-url' | 'invalid-url' }
  | { type: 'login'; origin: DeepLinkOriginEvent.Login; refreshToken: string | null }
  | { type: 'unknown'; origin: string }

export function parseDeepLinkUrl(url?: string): DeepLink {
  if (!url) return { type: 'invalid', reason: 'missing-url' }
  if (!URL.canParse(url)) return { type: 'invalid', reason: 'invalid-url' }
  const { protocol, host, pathname, searchParams } = new URL(url)
  const origin = `${protocol}//${host}${pathname}`
  if (origin.replace(/\/$/, '') !== DeepLinkOriginEvent.Login) return { type: 'unknown', origin }
  return { type: 'login', origin: DeepLinkOriginEvent.Login, refreshToken: searchParams.get('refreshToken') }
}

export function findDeepLinkUrl(commandLine: string[]): string | undefined {
  return commandLine.find((argument) => argument.startsWith(`${DEEP_LINK_PROTOCOL}://`))
}
