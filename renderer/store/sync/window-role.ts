import { CHILD_WINDOW_ENTRY_BY_ID, WINDOW_ROLE_QUERY_KEY } from '@shared/constants/window-pages'
import { Windows } from '@shared/types/windows'

/** Stores are created before their page has given itself a name, so the page's address decides as well. */
export function isMainWindow(): boolean {
  if (typeof window === 'undefined') return false
  const name = window._CUSTOM_WINDOW_NAME?.trim()
  if (name) return name === 'main'
  const role = new URLSearchParams(window.location.search).get(WINDOW_ROLE_QUERY_KEY)
  if (role) return role === 'main' || role === Windows.MainWindow
  const page = window.location.pathname.split('/').at(-1) ?? ''
  return !Object.values(CHILD_WINDOW_ENTRY_BY_ID).includes(page)
}
