import { STORED_PATH } from '../controls'
import type { Control } from './socket'

/** When the storage last changed. Both copies hold it. */
const CHANGED_AT = 'changed-at'

/** Gives the page what the host has kept for it, before its own scripts look, and the host what the page stores. */
export function keepStored(control: Control): void {
  const request = new XMLHttpRequest()
  request.open('GET', STORED_PATH, false)
  request.send()
  if (request.status !== 200) return
  const kept: Record<string, string> = JSON.parse(request.responseText)
  // The browser's copy is newer when the host could not save, or had no time to.
  const isOlder = Number(kept[CHANGED_AT] ?? 0) < Number(localStorage.getItem(CHANGED_AT) ?? 0)
  for (const [name, text] of Object.entries(kept)) {
    const own = localStorage.getItem(name)
    if (own === null || (own !== text && !isOlder)) localStorage.setItem(name, text)
  }
  // No more than that: it arrives late, and another page may have stored something else by then.
  void control('store', Object.fromEntries(Object.entries(localStorage).filter(([name, text]) => text !== kept[name])))

  const { setItem, removeItem } = Storage.prototype
  const tell = (name: string, text: string | null) => {
    const changedAt = String(Date.now())
    setItem.call(localStorage, CHANGED_AT, changedAt)
    void control('store', { [name]: text, [CHANGED_AT]: changedAt })
  }
  Storage.prototype.setItem = function (name, text) {
    setItem.call(this, name, text)
    if (this === localStorage) tell(name, String(text))
  }
  Storage.prototype.removeItem = function (name) {
    removeItem.call(this, name)
    if (this === localStorage) tell(name, null)
  }
}
