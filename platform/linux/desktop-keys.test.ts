/*
 * Runs the shortcut functions against a small shell script named `gsettings`, which keeps each
 * setting in a file of a temporary folder. The test adds a shortcut, changes its key as a user
 * would, adds it again and removes it.
 */
import { chmodSync, mkdirSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { addToSettings, removeFromSettings } from './desktop-keys'

const MEDIA_KEYS = 'org.gnome.settings-daemon.plugins.media-keys'

/** Keeps each value in a file, as GNOME's own program keeps them in its database. */
const GSETTINGS = `#!/bin/sh
cd "$(dirname "$0")/values"
name=$(printf %s "$2" | tr / _)
case "$1" in
  get) cat "$name.$3" ;;
  set) printf %s "$4" > "$name.$3" ;;
  reset-recursively) rm -f "$name."* ;;
esac`

test("our shortcuts come and go, keep the user's keys, and leave the shortcuts of others alone", async () => {
  const folder = mkdtempSync(join(tmpdir(), 'qm-settings-'))
  mkdirSync(join(folder, 'values'))
  writeFileSync(join(folder, 'gsettings'), GSETTINGS)
  chmodSync(join(folder, 'gsettings'), 0o755)
  // The folder comes first in PATH, so this script is found before an installed `gsettings`.
  vi.stubEnv('PATH', `${folder}:${process.env.PATH}`)
  const list = join(folder, 'values', `${MEDIA_KEYS}.custom-keybindings`)
  const theirs = "['/org/gnome/custom0/']"
  writeFileSync(list, theirs)

  // The apostrophe in the name has to survive the quoting.
  const shortcut = { id: 'dictate', name: "Dicter d'ici", command: 'true', keys: '<Control><Alt>v' }
  expect(await addToSettings([shortcut])).toEqual(['<Control><Alt>v'])
  const path = '/org/gnome/settings-daemon/plugins/media-keys/custom-keybindings/quillmere-dictate/'
  // The script turns slashes into underscores in its file names, so the same is done here.
  const own = `${MEDIA_KEYS}.custom-keybinding:${path}`.replaceAll('/', '_')
  writeFileSync(join(folder, 'values', `${own}.binding`), "'<Super>F9'")
  // The path is in the list by now, so the stored key is kept and the wish is ignored.
  expect(await addToSettings([shortcut])).toEqual(['<Super>F9'])
  await removeFromSettings(['dictate'])
  expect(readFileSync(list, 'utf8')).toBe(theirs)
})
