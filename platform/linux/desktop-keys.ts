import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import type { Bus } from './bus'
import { Portal } from './portal'

/**
 * How a Wayland desktop lets a program hear keys and type: by its portals, or with shortcuts of GNOME's own settings,
 * where its portals lend no keys yet. With neither, only programs that run through its X server can be reached.
 */
export type KeyWay = 'portal' | 'settings' | 'none'

const MEDIA_KEYS = 'org.gnome.settings-daemon.plugins.media-keys'
const KEYBOARD = 'org.gnome.desktop.peripherals.keyboard'
const FOLDER = '/org/gnome/settings-daemon/plugins/media-keys/custom-keybindings'

const gsettings = async (...args: string[]) => (await promisify(execFile)('gsettings', args)).stdout.trim()

/** Text as GNOME's settings write it: in quotes of either kind. */
const quote = (text: string) => `'${text.replace(/['\\]/g, '\\$&')}'`
const unquote = (text: string) => text.replace(/^(['"])(.*)\1$/, '$2')

export async function findKeyWay(bus: Bus): Promise<KeyWay> {
  // Others, such as KDE Plasma, hand on what an X program copies only while it has the focus: no text could be pasted.
  if (!/\bGNOME\b/.test(process.env.XDG_CURRENT_DESKTOP ?? '')) return 'none'
  const [keys, keyboard] = await Promise.all(
    ['GlobalShortcuts', 'RemoteDesktop'].map((name) => new Portal(bus, name).readVersion()),
  )
  if (!keyboard) return 'none'
  if (keys) return 'portal'
  return await readList().then(
    () => 'settings',
    () => 'none',
  )
}

/** How a key that is held comes again: for the first time, and from then on. In milliseconds. */
export interface KeyRepeat {
  delay: number
  interval: number
}

/** By GNOME's settings. Nothing where its user has switched that off. */
export async function readKeyRepeat(): Promise<KeyRepeat | undefined> {
  const read = (key: string) => gsettings('get', KEYBOARD, key).catch(() => '')
  const [isOn, delay, interval] = await Promise.all(['repeat', 'delay', 'repeat-interval'].map(read))
  // "uint32 500"
  const toMs = (setting = '', usual = 0) => Number(/\d+$/.exec(setting)?.[0] ?? usual)
  return isOn === 'false' ? undefined : { delay: toMs(delay, 500), interval: toMs(interval, 30) }
}

/** Resolves when GNOME has time again for what happens at its keyboard. */
export async function untilAnswered(bus: Bus): Promise<void> {
  const name = 'org.gnome.Mutter.IdleMonitor'
  await bus
    .call({ destination: name, path: '/org/gnome/Mutter/IdleMonitor/Core', interface: name }, 'GetIdletime')
    .catch(() => {})
}

async function readList(): Promise<string[]> {
  const list = await gsettings('get', MEDIA_KEYS, 'custom-keybindings')
  return [...list.matchAll(/'([^']+)'/g)].map(([, path = '']) => path)
}

const writeList = (paths: string[]) =>
  gsettings('set', MEDIA_KEYS, 'custom-keybindings', `[${paths.map(quote).join(', ')}]`)

export interface SettingsShortcut {
  /** Letters, digits and dashes. */
  id: string
  name: string
  command: string
  /** Such as "<Control><Alt>v". */
  keys: string
}

const pathOf = (id: string) => `${FOLDER}/quillmere-${id}/`

/** Adds them to GNOME's settings. Answers the keys of each: its user may have changed them there. */
export async function addToSettings(shortcuts: SettingsShortcut[]): Promise<string[]> {
  const list = await readList()
  const keys: string[] = []
  for (const { id, name, command, keys: wish } of shortcuts) {
    const schema = `${MEDIA_KEYS}.custom-keybinding:${pathOf(id)}`
    const own = list.includes(pathOf(id)) ? unquote(await gsettings('get', schema, 'binding')) : wish
    for (const [field, value] of Object.entries({ name, command, binding: own })) {
      await gsettings('set', schema, field, quote(value))
    }
    keys.push(own)
  }
  const missing = shortcuts.map(({ id }) => pathOf(id)).filter((path) => !list.includes(path))
  if (missing.length > 0) await writeList([...list, ...missing])
  return keys
}

export async function removeFromSettings(ids: string[]): Promise<void> {
  const own = ids.map(pathOf)
  const list = await readList()
  if (!list.some((path) => own.includes(path))) return
  await writeList(list.filter((path) => !own.includes(path)))
  for (const path of own) await gsettings('reset-recursively', `${MEDIA_KEYS}.custom-keybinding:${path}`)
}
