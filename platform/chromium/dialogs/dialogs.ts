/*
 * Answers requests for open, save, message and error dialogs with the paths or the button that the
 * user chose. Both ways of choosing files end in the same steps: the folder is remembered and the
 * application's listeners are told before the caller gets the paths. Each dialog drawn here passes
 * through `show`, which opens a hidden window, hands its page a table of answers and waits. Its
 * promise is settled once, by the page finishing, by the window closing or by a failed load.
 */
import { existsSync } from 'node:fs'
import { mkdir, readFile, writeFile } from 'node:fs/promises'
import path from 'node:path'
import { getI18nTexts } from '@shared/i18n/shell-texts'
import type { FilePortal } from '../../linux/file-portal'
import type { Dialog, MessageBoxOptions, OpenDialogOptions, SaveDialogOptions } from '../../types/dialog'
import type { Notifications } from '../../types/services'
import type { DesktopWindow, WindowOptions } from '../../types/window'
import type { ChromiumApp } from '../app'
import { DIALOG_PAGE } from '../serving/routes'
import type { WindowContext } from '../windows/context'
import { ChromiumWindow } from '../windows/window'
import { judge, listFolder, resolveTyped, startingPoint } from './file-chooser'
import type { DialogRequests, FileChooserView } from './requests'

type OpenWindow = (options: WindowOptions, page: Pick<WindowContext, 'script' | 'receiver'>) => ChromiumWindow
/**
 * Partial, because a message box has no use for `list`, `createFolder` or `choose`. `show` adds
 * `ready` itself.
 */
type Answers = {
  [Name in keyof DialogRequests]?: (
    ...args: Parameters<DialogRequests[Name]>
  ) => ReturnType<DialogRequests[Name]> | Promise<ReturnType<DialogRequests[Name]>>
}

const PLACES = ['home', 'desktop', 'documents', 'downloads', 'music'] as const

/** Files are chosen through the desktop's portal where there is one. All else is a small page in a window of its own. */
export class ChromiumDialogs implements Dialog {
  theme?: Dialog['theme']

  constructor(
    private readonly app: ChromiumApp,
    private readonly portal: FilePortal,
    private readonly notifications: Notifications,
    private readonly openWindow: OpenWindow,
  ) {}

  async showOpenDialog(options: OpenDialogOptions) {
    const { properties = [] } = options
    const mode = properties.includes('openDirectory') ? 'folder' : 'file'
    // `openDirectory` wins when the properties ask for files as well.
    const filePaths = await this.chooseFiles(options, mode, properties.includes('multiSelections'))
    return { canceled: filePaths.length === 0, filePaths }
  }

  async showSaveDialog(options: SaveDialogOptions) {
    const [filePath] = await this.chooseFiles(options, 'save', false)
    return { canceled: filePath === undefined, filePath }
  }

  async showMessageBox({ parent, ...options }: MessageBoxOptions) {
    const { title, message, detail = '', cancelId = 0 } = options
    // An empty list of buttons also gets "OK"; a box without a button could not be answered.
    const buttons = options.buttons?.length ? options.buttons : ['OK']
    // Estimates the wrapped lines at 48 characters each. A message of 100 characters without
    // detail counts 3 + 0 lines, which makes the window 130 + 3 * 22 = 196 high. From 18 lines on,
    // the limit of 520 holds.
    const lines = `${message}\n${detail}`.split('\n').reduce((sum, line) => sum + Math.ceil(line.length / 48), 0)
    const size = { width: 480, height: Math.min(130 + lines * 22, 520), resizable: false }
    const response = await this.show<number>({ title, ...size }, parent, (finish) => ({
      describe: () => ({ ...options, kind: 'message', buttons, theme: this.theme?.() }),
      finish,
    }))
    // Only a dismissed box falls back on `cancelId`. The first button answers 0, which `||` would
    // take for a dismissal.
    return { response: response ?? cancelId }
  }

  async showErrorBox(title: string, message: string): Promise<void> {
    process.stderr.write(`${title}: ${message}\n`)
    if (this.app.isHeadless) return
    // What failed may be the browser itself, and who started us from a launcher sees no terminal either.
    await this.showMessageBox({ type: 'error', title, message: title, detail: message }).catch(() =>
      this.notifications.show({ title, body: message }),
    )
  }

  private async chooseFiles(options: SaveDialogOptions, mode: FileChooserView['mode'], isMultiple: boolean) {
    const locale = options.language ?? this.app.getLocale()
    // The texts go by language alone: "de-AT" becomes "de".
    const texts = getI18nTexts(locale.replace(/-.*/, '')).fileChooser
    const lastFolderFile = path.join(this.app.getPath('userData'), 'last-folder')
    const { parent, filters = [], title = texts[mode] } = options
    const { folder, name } = await startingPoint(
      options.defaultPath,
      await readFile(lastFolderFile, 'utf8').catch(() => ''),
    )
    // `startingPoint` also gives a name when an open dialog's default path is no folder, but only
    // saving has a use for it.
    const request = { mode, isMultiple, folder, name: mode === 'save' ? name : '', filters }
    const parentId = parent instanceof ChromiumWindow ? (await parent.tab).native?.id : undefined

    // Only a portal that answers nothing at all leads on to the chooser drawn here. An empty list
    // is an answer too, and ends the search.
    const paths =
      (this.app.isHeadless ? undefined : await this.portal.choose({ ...request, title, parentId })) ??
      (await this.showFileChooser(
        { ...request, kind: 'files', places: this.places(), texts, locale },
        title,
        parent,
      )) ??
      []
    if (!paths[0]) return paths
    // A full disk must not stop the choice.
    await writeFile(lastFolderFile, path.dirname(paths[0])).catch(() => {})
    // A listener that fails makes the whole choice fail. Choosing a folder counts as "open".
    await Promise.all(this.app.emit('paths-chosen', paths, mode === 'save' ? 'save' : 'open'))
    return paths
  }

  private places(): FileChooserView['places'] {
    // The set drops places that share a folder, and keeps the order of `PLACES`. The root has no
    // base name, so its path serves as the name.
    const folders = new Set(PLACES.map((place) => this.app.getPath(place)).filter((folder) => existsSync(folder)))
    return [...folders].map((folder) => ({ name: path.basename(folder) || folder, path: folder }))
  }

  private showFileChooser(view: FileChooserView, title: string, parent?: DesktopWindow) {
    const size = { width: 760, height: 520, minWidth: 520, minHeight: 360 }
    return this.show<string[]>({ title, ...size }, parent, (finish) => ({
      describe: () => ({ ...view, theme: this.theme?.() }),
      // Drops any button number that the page sends, which would otherwise pass for the list of
      // chosen paths.
      finish: () => finish(),
      list: (folder, name, filter) => listFolder(resolveTyped(folder, name), view.mode, view.filters[filter]),
      async createFolder(folder, name) {
        await mkdir(resolveTyped(folder, name), { recursive: true })
        return resolveTyped(folder, name)
      },
      async choose(folder, names, mayReplace) {
        // With nothing selected, "." stands for the shown folder itself, so that it can be chosen
        // from within.
        const paths = (names.length > 0 ? names : ['.']).map((name) => resolveTyped(folder, name))
        const verdict = await judge(view.mode, paths, mayReplace)
        if (verdict.type === 'chosen') finish(verdict.paths)
        return verdict
      },
    }))
  }

  /** Resolves with what the page finishes with, or with nothing when its window is closed. */
  private show<Result>(
    options: WindowOptions & { width: number; height: number },
    parent: DesktopWindow | undefined,
    createAnswers: (finish: (result?: Result) => void) => Answers,
  ): Promise<Result | undefined> {
    return new Promise((resolve, reject) => {
      const finish = (result?: Result) => {
        // Resolving comes first: destroying the window leads to "closed", which resolves with
        // nothing, and only the first call counts.
        resolve(result)
        window.destroy()
      }
      // A map finds only the names put into it, whereas a plain object would also answer to
      // inherited ones such as "constructor".
      const answers = new Map(Object.entries({ ...createAnswers(finish), ready: () => window.show() }))
      const window: ChromiumWindow = this.openWindow(
        {
          ...options,
          ...centredOn(parent, options),
          show: false,
          alwaysOnTop: true,
          minimizable: false,
          devTools: false,
        },
        {
          script: 'platform/dialog.js',
          receiver: {
            invoke: (_sender, name, ...args) => Reflect.apply(answers.get(name) ?? refuse, undefined, args),
            deliver: refuse,
          },
        },
      )
      const dismiss = () => finish()
      parent?.once('closed', dismiss)
      window.page.once('render-process-gone', dismiss)
      window.once('closed', () => {
        // A parent that outlives many dialogs would otherwise collect a listener from each.
        parent?.off('closed', dismiss)
        resolve(undefined)
      })
      window.loadPage(DIALOG_PAGE).catch((error) => {
        // Rejects before the window goes, or "closed" would turn the failure into a mere
        // dismissal.
        reject(error)
        window.destroy()
      })
    })
  }
}

/**
 * A parent 500 wide at x = 100 puts a chooser 760 wide at 100 + (500 - 760) / 2 = -30. Without a
 * visible parent, no position is given at all.
 */
function centredOn(parent: DesktopWindow | undefined, { width, height }: { width: number; height: number }) {
  if (!parent?.isVisible()) return {}
  const around = parent.getBounds()
  return {
    x: Math.round(around.x + (around.width - width) / 2),
    y: Math.round(around.y + (around.height - height) / 2),
  }
}

function refuse(): never {
  throw new Error('This dialog takes no such request')
}
