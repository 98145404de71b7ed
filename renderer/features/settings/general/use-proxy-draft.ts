import { registerPendingSaves } from '@renderer/services/pending-saves'
import { useDownloadConfigActionsSelector, useDownloadConfigStore } from '@renderer/store/download-settings.store'
import { omitProxyPassword, PROXY_PROTOCOLS, type ProxyConfig } from '@shared/types/download-config'
import { useEffect, useRef, useState } from 'react'
import { shallow } from 'zustand/shallow'

/** What the user has changed since the last commit. A password in here was typed, so an empty one removes the saved. */
type Edits = Partial<ProxyConfig>

const ADDRESS = /^(?:(\w+):\/\/)?(?:([^:/\s]+)(?::(.*))?@)?(\[[\da-f:.]+]|[^:/@\s]+)(?::(\d+))?(?:\/\S*)?$/i
/** host:port:name:password, as those who rent proxies out write it. */
const LOGIN_LAST = /^(\w+:\/\/)?([^:/@\s]+\.[^:/@\s]+:\d+):([^:/\s]+:.+)$/

/** Many paste the proxy's whole address as its host, or a blank along with it. A password in it must not stay there. */
function takeApart(proxy: ProxyConfig): ProxyConfig {
  const typed = proxy.host.trim()
  const parts = ADDRESS.exec(typed.replace(LOGIN_LAST, '$1$3@$2')) ?? []
  const [, scheme, username, password, host = typed, port] = parts
  const named = scheme?.toLowerCase().replace(/^socks(5h)?$/, 'socks5')
  const protocol = PROXY_PROTOCOLS.find((known) => known === named) ?? proxy.protocol
  return {
    ...proxy,
    protocol,
    host,
    port: Number(port ?? proxy.port),
    ...(username && { username: withoutEscapes(username) }),
    ...(password && { password: withoutEscapes(password) }),
  }
}

/** As in any address, a character that has a meaning there may stand as its code. */
const withoutEscapes = (text: string) => text.replace(/%[2-7][\da-f]/gi, decodeURIComponent)

/**
 * The proxy as the card shows it: the user's edits laid over the store's record. So an answer that reaches the store
 * late, such as the saved password, never wipes out what is being typed in the next field.
 */
export function useProxyDraft() {
  const stored = useDownloadConfigStore((store) => store.proxy)
  const { setProxyConfig, revealProxyPassword } = useDownloadConfigActionsSelector()
  const [edits, showEdits] = useState<Edits>({})
  // A field may change and be left in one event, and the last commit comes after the last drawing.
  const latest = useRef(edits)
  const lastCommit = useRef<Promise<void>>(undefined)

  function setEdits(next: Edits) {
    latest.current = next
    showEdits(next)
  }

  /** Answers whether a new password was sent. */
  function send(): boolean {
    const { proxy } = useDownloadConfigStore.getState()
    const draft = takeApart({ ...proxy, ...latest.current })
    if (!shallow(draft, proxy)) {
      const hasNewPassword = draft.password !== proxy.password
      lastCommit.current = setProxyConfig(hasNewPassword ? draft : omitProxyPassword(draft))
    }
    setEdits({})
    return Boolean(draft.password) && draft.password !== proxy.password
  }

  /** Completes when the main process has everything that was committed so far. */
  async function commitDraft(): Promise<void> {
    const hasNewPassword = send()
    await lastCommit.current
    // The store drops the password at each commit, but one that was just typed should stay in its field.
    if (hasNewPassword) await revealProxyPassword().catch(() => {})
  }

  // Closing the dialog or the window with the keyboard leaves no field first.
  useEffect(() => () => void send(), [])
  const latestCommit = useRef(commitDraft)
  latestCommit.current = commitDraft
  useEffect(() => registerPendingSaves(() => latestCommit.current()), [])

  return {
    draft: { ...stored, ...edits },
    onDraftChange: (change: Edits) => setEdits({ ...latest.current, ...change }),
    commitDraft,
  }
}
