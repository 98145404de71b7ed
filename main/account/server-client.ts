import { setTimeout as wait } from 'node:timers/promises'
import { type AuthRecord, configStore } from '@main/core/config-store'
import { observeOperation } from '@main/core/observe'
import { getSystemInfo } from '@main/core/system-info'
import { fetchWhileMoving } from '@main/network/moving-fetch'
import { BUILD } from '@shared/build-settings'
import { errorCode, tryGetErrorMessage } from '@shared/log/errors'
import { isRecord } from '@shared/utils/is-record'
import { parseRecord } from '@shared/utils/parse-record'

/** A token that ends within this time is renewed before it is used. */
export const tokenExpireTime = 10 * 24 * 60 * 60 * 1000
const RETRY_DELAYS_MS = [500, 1000]
const REQUEST_TIMEOUT_MS = 30_000
const RETRYABLE_CODES = ['ECONNRESET', 'ECONNREFUSED', 'ETIMEDOUT', 'ENOTFOUND', 'UND_ERR_CONNECT_TIMEOUT']
/** A server that does not know a path answers with one of these. */
export const UNKNOWN_PATH_STATUS = [404, 405, 501]
const JSON_CONTENT = { 'Content-Type': 'application/json' }

type Body = Record<string, unknown>
type Headers = Record<string, string>

const getMachineId = async () => (await getSystemInfo()).deviceId
const storedAuth = () => configStore.getValue('auth')

export const buildServerUrl = (path: string) => BUILD.accountServerUrl.replace(/\/+$/, '') + path

/** A late answer to old tokens, or to none, says nothing about a sign-in that came since. */
function forgetAccount(rejectedToken = ''): void {
  const auth = storedAuth()
  if (auth && ![auth.token, auth.refreshToken].includes(rejectedToken)) return
  configStore.setAuthToken(null)
  configStore.setUserInfo(null)
}

/** Answers what the server sent, or throws. Its own error record is thrown as it is, with the status. */
async function judge<Reply>(response: Response, noRecordText: string, sentToken?: string): Promise<Reply> {
  const { status, statusText } = response
  const cause = { status }
  if (status >= 500) throw new Error(await response.text(), { cause })
  if (status === 401) {
    forgetAccount(sentToken)
    throw new Error('Unauthorized', { cause })
  }
  if (status >= 400) {
    const record = parseRecord(await response.text())
    throw record ? { status, ...record } : new Error(`${noRecordText}: ${status} ${statusText}`, { cause })
  }
  return (status === 204 ? {} : await response.json()) as Reply
}

/** With what status the server has refused, if it has answered at all. */
export function statusOf(error: unknown): unknown {
  const refusal = error instanceof Error ? error.cause : error
  return isRecord(refusal) ? refusal.status : undefined
}

/** Takes the headers that were sent, for the token in them. */
export const parseServerResponse = <Reply>(path: string, response: Response, sent: Headers) =>
  judge<Reply>(response, `Failed to request ${path}`, sent.Authorization?.replace(/^Bearer /, ''))

const parseRes = <Reply>(response: Response, sentToken: string) =>
  judge<Reply>(response, 'Failed to post', sentToken || undefined)

let renewal: { of: AuthRecord; done: Promise<void> } | undefined

/** Requests that find the token near its end at the same time share one renewal. */
export function checkAppTokenAndRefresh(): Promise<void> {
  const auth = storedAuth()
  if (auth && renewal?.of === auth) return renewal.done
  const done = observeOperation<void>({
    event: 'refresh-token.check-and-refresh',
    handler: async (operation) => {
      const succeed = (message: string) => operation.end({ status: 'success', message })
      if (!auth?.tokenExpires || !auth.refreshToken) return succeed('Token refresh skipped (missing token)')
      if (auth.tokenExpires - Date.now() > tokenExpireTime) return succeed('Token refresh skipped (not expiring soon)')
      operation.addMessage('Token refresh started')
      try {
        const renewed = await renew(auth)
        operation.addContext({ tokenExpires: renewed.tokenExpires })
        succeed('Token refresh completed')
      } catch (error) {
        const extra = { error: tryGetErrorMessage(error), detail: JSON.stringify(error) }
        operation.end({ status: 'fail', message: 'Token refresh failed', extra })
        throw error
      }
    },
  })
  if (auth) {
    const current = { of: auth, done }
    renewal = current
    const forget = () => {
      if (renewal === current) renewal = undefined
    }
    done.then(forget, forget)
  }
  return done
}

/** Stores the new tokens unless the user has signed out, or in anew, meanwhile. */
export async function renew(auth: AuthRecord): Promise<AuthRecord> {
  const deviceId = await getMachineId()
  const response = await fetchWithTimeout(buildServerUrl('/api/v1/auth/refresh-app'), {
    method: 'POST',
    headers: { ...JSON_CONTENT, Authorization: `Bearer ${auth.refreshToken}`, 'device-id': deviceId },
    body: JSON.stringify({ deviceId }),
  })
  const { token, refreshToken, tokenExpires } = await parseRes<AuthRecord>(response, auth.refreshToken)
  const renewed = { token, refreshToken, tokenExpires }
  if (storedAuth() === auth) configStore.setAuthToken(renewed)
  return renewed
}

/** A renewal that fails is tried again with the next request. Until it ends, the old token is as good as ever. */
async function getAuthToken(): Promise<string | undefined> {
  try {
    await checkAppTokenAndRefresh()
  } catch (error) {
    const isUsable = (storedAuth()?.tokenExpires ?? 0) > Date.now()
    if (statusOf(error) === 401 || !isUsable) throw error
  }
  return storedAuth()?.token
}

interface HeaderOptions {
  extraHeaders?: Headers
  includeJsonContentType?: boolean
  withAuth?: boolean
}

export async function buildServerHeaders(options: HeaderOptions): Promise<Headers> {
  const headers: Headers = { ...options.extraHeaders, 'device-id': await getMachineId() }
  if (options.includeJsonContentType) Object.assign(headers, JSON_CONTENT)
  const token = options.withAuth && (await getAuthToken())
  if (token) headers.Authorization = `Bearer ${token}`
  return headers
}

/** `tokenOverride` stands in for the account's own token, for the exchange that signs it in. */
export function serverPost<Reply>(path: string, body?: Body, tokenOverride?: string): Promise<Reply> {
  return observeOperation<Reply>({
    event: 'server-api.post',
    context: { path, body, hasTokenOverride: tokenOverride !== undefined },
    handler: async (operation) => {
      const token = tokenOverride ?? (await getAuthToken()) ?? ''
      const headers = { ...JSON_CONTENT, Authorization: `Bearer ${token}`, 'device-id': await getMachineId() }
      let response: Response
      try {
        const request = { method: 'POST', headers, body: body && JSON.stringify(body) }
        response = await fetchWithTimeout(buildServerUrl(path), request)
      } catch (error) {
        operation.end({ status: 'fail', extra: { error: tryGetErrorMessage(error) } })
        throw error
      }
      operation.addContext({ status: response.status })
      operation.end(
        response.ok
          ? { status: 'success', message: 'Server API request completed' }
          : { status: 'fail', message: 'Server API request failed' },
      )
      return parseRes<Reply>(response, token)
    },
  })
}

/** A failure to connect, which may pass. The server's own refusals are final. */
export function isRetryableNetworkError(error: unknown): boolean {
  return (
    error instanceof Error &&
    error.message.includes('fetch failed') &&
    RETRYABLE_CODES.includes(errorCode(error.cause) ?? '')
  )
}

/** Every request to the server goes this way, but for the stream of a chat. */
export const fetchWithTimeout = (url: string, options: RequestInit) =>
  fetchWhileMoving(url, options, REQUEST_TIMEOUT_MS)

export const isTimedOut = (error: unknown) => error instanceof Error && error.name === 'AbortError'

interface JsonRequest {
  method?: string
  withAuth?: boolean
  body?: Body
}

export async function serverJsonRequest<Reply>(path: string, options: JsonRequest = {}): Promise<Reply> {
  const { method = 'GET', withAuth, body } = options
  const delays = method === 'GET' ? [...RETRY_DELAYS_MS] : []
  for (;;) {
    let response: Response
    let headers: Headers
    try {
      headers = await buildServerHeaders({ withAuth, includeJsonContentType: method !== 'GET' })
      response = await fetchWithTimeout(buildServerUrl(path), { method, headers, body: body && JSON.stringify(body) })
    } catch (error) {
      const delay = isRetryableNetworkError(error) ? delays.shift() : undefined
      if (delay === undefined) throw error
      await wait(delay)
      continue
    }
    return parseServerResponse<Reply>(path, response, headers)
  }
}

interface FormRequest {
  formData: FormData
  method?: string
  withAuth?: boolean
}

export async function serverFormDataRequest<Reply>(path: string, { formData, method = 'POST', withAuth }: FormRequest) {
  const headers = await buildServerHeaders({ withAuth })
  const response = await fetchWithTimeout(buildServerUrl(path), { method, headers, body: formData })
  return parseServerResponse<Reply>(path, response, headers)
}
