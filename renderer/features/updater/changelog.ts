import { CONFIG } from '@renderer/config/config'
import { ipcAction } from '@renderer/ipc/action'

export interface FeatureGroup {
  key: string
  icon?: string
  title: string
  badge?: string
  items?: string[]
}

export interface ReleaseNotes {
  highlights?: string[]
  features?: FeatureGroup[]
  fixes?: string[]
  perf?: string[]
  breaking?: string[]
}

export interface VersionEntry {
  version: string
  /** Shown as it stands. */
  date?: string
  /** By primary language code; "en" serves for the languages that are missing. */
  i18n?: Partial<Record<string, ReleaseNotes>>
}

export interface Changelog {
  versions: VersionEntry[]
}

/** The running version's entry, else the first. */
export async function loadVersionEntry(): Promise<VersionEntry | undefined> {
  const path = await ipcAction.file.join(CONFIG.dirs.staticResources, 'changelog.json')
  const { versions }: Changelog = JSON.parse(await ipcAction.file.readText(path))
  return versions.find(({ version }) => version === CONFIG.version) ?? versions[0]
}

export function notesIn(language: string, { i18n = {} }: VersionEntry): ReleaseNotes {
  return i18n[language.replace(/-.*/, '')] ?? i18n.en ?? {}
}
