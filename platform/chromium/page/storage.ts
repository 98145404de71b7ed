import { type PageSettings, STORED_PATH } from '../controls'
import type { Control } from './socket'

/** Gives the page what the host has kept for it, before its own scripts look, and the host what the page stores. */
export function keepStored({ key }: PageSettings, control: Control): void {
  const request = new XMLHttpRequest()
  request.open('GET', `${STORED_PATH}?key=${key}`, false)
  request.send()
  if (request.status !== 200) return
  for (const [name, text] of Object.entries<string>(JSON.parse(request.responseText))) localStorage.setItem(name, text)
  void control('store', { ...localStorage })

  const { setItem, removeItem } = Storage.prototype
  Storage.prototype.setItem = function (name, text) {
    setItem.call(this, name, text)
    if (this === localStorage) void control('store', { [name]: String(text) })
  }
  Storage.prototype.removeItem = function (name) {
    removeItem.call(this, name)
    if (this === localStorage) void control('store', { [name]: null })
  }
}
