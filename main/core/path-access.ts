import { statSync } from 'node:fs'
import { basename, dirname, extname, isAbsolute, join, relative, resolve, sep } from 'node:path'
import { app } from '@platform'
import { CaptionFormatExtensionMap } from '@shared/export/formats'
import { I18nKey } from '@shared/i18n/keys'
import { MODEL_FOLDER_ENTRIES } from '@shared/models/folder-entries'
import { CONFIG } from './config'
import { configStore } from './config-store'
import { holdsLibraryFile, isLibraryFile } from './database/library-paths'
import { isOnDiskOf, mayHang } from './disk-turns'
import { isInside } from './files'
import { OBS_LOGGER } from './logger'
import { realLocation } from './real-location'

/** How the user named a path: in an open dialog, in a save dialog, or by dropping it on a window. */
export type PathChoice = 'open' | 'save' | 'drop'

/** A path without "." and "..", and where it leads once links are followed. */
interface Place {
  path: string
  real: string
}

const EXPORT_EXTENSIONS = new Set(Object.values(CaptionFormatExtensionMap).map((extension) => `.${extension}`))

/**
 * The one answer to "may a page use this path?". Every `assert…` returns the normalised path to go on with,
 * or throws a translation key.
 */
export class PathAccess {
  private readonly chosen = new Set<string>()
  private readonly droppedFolders = new Set<string>()
  private readonly saveTargets = new Set<string>()
  private readonly modelNames = new Set(MODEL_FOLDER_ENTRIES)

  /** Told by the desktop, never by a page. Picked folders are kept over a restart, the rest until quitting. */
  remember(paths: readonly string[], choice: PathChoice): void {
    for (const path of paths) {
      const real = locate(path)?.real
      if (!real) continue
      this.chosen.add(real)
      if (choice === 'save') this.saveTargets.add(real)
      else if (isFolder(real) && choice === 'open') keepPickedFolder(real)
      else if (isFolder(real)) this.droppedFolders.add(real)
    }
  }

  /** What a model server offers beyond the built-in catalogue. */
  addModelNames(names: Iterable<string>): void {
    for (const name of names) this.modelNames.add(name)
  }

  /** To read, serve, probe or transcribe: the application's folders, what the user chose, and the library's files. */
  canRead(path: unknown): boolean {
    const place = locate(path)
    if (!place || isPrivate(place)) return false
    // What was chosen is the quickest to tell, and there can be thousands of such files.
    return (
      this.isChosen(place) ||
      liesIn(place, [CONFIG.dirs.appDir, CONFIG.dirs.staticResources]) ||
      liesInWorkingFolder(place) ||
      isLibraryFile(place.path)
    )
  }

  /** To create or replace: the working folders, the answer of a save dialog, and export files. */
  canWrite(path: unknown): boolean {
    const place = locate(path)
    if (!place || isProtected(place)) return false
    return this.isOwnFile(place) || this.saveTargets.has(place.real) || isExportFile(place)
  }

  /** To delete or move away: only what lies inside a working folder, never that folder itself. */
  canRemove(path: unknown): boolean {
    const place = locate(path)
    if (!place || isProtected(place)) return false
    const folders = [...ownFolders(place), ...foldersFromSettings(place)].map((folder) => realLocation(folder))
    return !folders.includes(place.real) && this.isOwnFile(place)
  }

  /** To become a folder setting, or to be created, checked or emptied as one. */
  canUseFolder(path: unknown): boolean {
    const place = locate(path)
    if (!place || isPrivate(place) || liesIn(place, programFolders())) return false
    return liesInWorkingFolder(place) || showsIn(place, pickedFoldersFor(place))
  }

  /** To stay a folder setting at each start. Of a disk that may hang by now, it is enough that the user picked the folder. */
  canKeepFolder(path: string): boolean {
    const isKnown = path === CONFIG.dirs.audioLocation || pickedFolders().includes(path)
    return (isKnown && mayHang(path)) || this.canUseFolder(path)
  }

  /** To learn whether it exists, or to show it in the file manager. */
  canSee(path: unknown): boolean {
    const place = locate(path)
    return place !== undefined && (this.canRead(path) || this.canWrite(path) || isExportFolder(place))
  }

  /** Programs, keys, settings and the database, or a folder that holds them: no request may change these. */
  isProtected(path: string): boolean {
    const place = locate(path)
    return !place || isProtected(place)
  }

  assertReadable(path: unknown): string {
    return allowed(path, 'read', this.canRead(path))
  }

  assertWritable(path: unknown): string {
    return allowed(path, 'write', this.canWrite(path))
  }

  assertRemovable(path: unknown): string {
    return allowed(path, 'remove', this.canRemove(path))
  }

  assertUsableFolder(path: unknown): string {
    return allowed(path, 'folder', this.canUseFolder(path))
  }

  assertVisible(path: unknown): string {
    return allowed(path, 'see', this.canSee(path))
  }

  /** Any folder that the user ever picked can become the model folder. In it, only models are the application's. */
  private isOwnFile(place: Place): boolean {
    if (liesIn(place, ownFolders(place))) return true
    return foldersFromSettings(place).some((folder) => {
      const [name = ''] = relative(realLocation(folder) ?? folder, place.real).split(sep)
      return showsIn(place, [folder]) && (name === '' || this.modelNames.has(name))
    })
  }

  private isChosen(place: Place): boolean {
    return this.chosen.has(place.real) || showsIn(place, [...this.droppedFolders, ...pickedFoldersFor(place)])
  }
}

export const pathAccess = new PathAccess()

app.on('paths-chosen', (paths, choice) => pathAccess.remember(paths, choice))

function allowed(path: unknown, use: string, isAllowed: boolean): string {
  if (isAllowed && typeof path === 'string') return resolve(path)
  OBS_LOGGER.warn({
    event: 'path-access.refused',
    message: 'A page named a path it may not use',
    context: { use, path },
  })
  throw new Error(I18nKey.error.pathNotAllowed)
}

function locate(raw: unknown): Place | undefined {
  if (typeof raw !== 'string' || !isAbsolute(raw) || raw.includes('\0')) return undefined
  const path = resolve(raw)
  const real = realLocation(path)
  // ".." behind a link leads somewhere else on disk than it does on paper.
  if (real === undefined || (path !== raw && realLocation(raw) !== real)) return undefined
  return { path, real }
}

function isFolder(path: string): boolean {
  try {
    return statSync(path).isDirectory()
  } catch {
    return false
  }
}

function liesIn({ real }: Place, folders: string[]): boolean {
  return folders.some((folder) => isInside(realLocation(folder) ?? folder, real))
}

/** Who chooses a folder means what shows in it: choosing the home folder hands over neither ".ssh" nor ".profile". */
function showsIn({ real }: Place, folders: string[]): boolean {
  return folders.some((folder) => {
    const root = realLocation(folder) ?? folder
    return isInside(root, real) && !`${sep}${relative(root, real)}`.includes(`${sep}.`)
  })
}

/** Where the application keeps what it makes or fetches for the user. */
function liesInWorkingFolder(place: Place): boolean {
  return liesIn(place, ownFolders(place)) || showsIn(place, foldersFromSettings(place))
}

function ownFolders(place: Place): string[] {
  const { cacheDir, modelLocation, audioLocation } = CONFIG.dirs
  const { outputJsonDir, outputTextDir } = CONFIG.whisperCpp
  return thatCanHold(place, [cacheDir, modelLocation, audioLocation, outputJsonDir, outputTextDir])
}

function foldersFromSettings(place: Place): string[] {
  const folders = [configStore.getModelSaveLocation(), configStore.getValue('onnxModelPath') ?? '']
  return thatCanHold(place, folders.filter(isAbsolute))
}

function programFolders(): string[] {
  const { binDir, scriptsDir, staticResources, appPath } = CONFIG.dirs
  return [binDir, scriptsDir, staticResources, appPath]
}

function privatePaths(): string[] {
  const rescuedCredentials = join(CONFIG.dirs.appDir, 'credentials')
  return [...app.getPrivatePaths(), CONFIG.database.dbPath, configStore.init().path, rescuedCredentials]
}

/** By the beginning of the name, which takes in journals, temporary files and the copies of damaged ones. */
function isPrivate({ real }: Place): boolean {
  return privatePaths().some((path) => real.toLowerCase().startsWith((realLocation(path) ?? path).toLowerCase()))
}

function isProtected(place: Place): boolean {
  const liesInPlace = (path: string) => isInside(place.real, realLocation(path) ?? path)
  return (
    isPrivate(place) || liesIn(place, programFolders()) || [...programFolders(), ...privatePaths()].some(liesInPlace)
  )
}

function pickedFolders(): string[] {
  const folders = configStore.getValue('pickedFolders')
  return Array.isArray(folders) ? folders : []
}

/** A disk that hangs is to stop only whoever wants something of it, so no other one is asked. */
const thatCanHold = ({ path, real }: Place, folders: string[]) =>
  folders.filter((folder) => isInside(folder, path) || isOnDiskOf(folder, real))

const pickedFoldersFor = (place: Place) => thatCanHold(place, pickedFolders())

function keepPickedFolder(folder: string): void {
  if (pickedFolders().includes(folder)) return
  try {
    configStore.setValue('pickedFolders', [...pickedFolders(), folder])
  } catch (error) {
    // A full disk must not break the dialog: picking another folder may be the user's way out.
    OBS_LOGGER.warn({ event: 'path-access.remember-failed', extra: { error: String(error) } })
  }
}

/** The folders that the export dialog offers: home, one that was picked, or that of a library file. */
function isExportFolder({ path, real }: Place): boolean {
  return real === realLocation(CONFIG.dirs.homeDir) || pickedFolders().includes(real) || holdsLibraryFile(path)
}

function isExportFile({ path, real }: Place): boolean {
  // Programs keep their settings in hidden files, many of them under an export's extension.
  if ([path, real].some((place) => basename(place).startsWith('.'))) return false
  const folder = locate(dirname(path))
  // A link that bears an export's name must not carry the text to another folder or another kind of file.
  if (!folder || folder.real !== dirname(real)) return false
  return EXPORT_EXTENSIONS.has(extname(real).toLowerCase()) && isExportFolder(folder)
}
