/*
 * Builds a plain DOM panel that takes the place of a child window's content when the window failed
 * to start. The error message and the reload button need nothing further to load, while the other
 * buttons fetch the crash-escape module when clicked. Each of those shows a working label, runs
 * its action, and writes the outcome into one status line that they share.
 */
import { startTranslator } from '@renderer/services/i18n/i18n'
import { BUILD } from '@shared/build-settings'
import { I18nKey } from '@shared/i18n/keys'
import { t } from 'i18next'

// Styles and components may be the very things that failed to load, so the panel brings its own. Its texts are English
// when the user's language was not loaded yet.

const TEXTS = I18nKey.startupError

/**
 * A type import is gone after the build, so naming the module here does not load it along with the
 * panel.
 */
type CrashEscape = typeof import('./crash-escape')

/**
 * The name is the key to the action's texts and also part of the button's id. What run resolves to
 * is ignored: only a rejection counts as a failure.
 */
interface PanelAction {
  name: 'copy' | 'logs' | 'report'
  run(crashEscape: CrashEscape): Promise<unknown>
}

const STYLES = {
  backdrop:
    'position:fixed;inset:0;display:flex;overflow:auto;padding:16px;background:#121318;color:#ececee;font-family:system-ui,sans-serif',
  card: 'margin:auto;width:100%;max-width:640px;box-sizing:border-box;padding:20px;border:1px solid #2e3036;border-radius:12px;background:#1c1d21',
  headline: 'margin:0;font-size:16px;font-weight:600',
  hint: 'margin:8px 0 12px;font-size:13px;color:#a2a6af',
  message:
    'margin:0;max-height:160px;overflow:auto;padding:12px;border-radius:8px;background:#121318;font:12px ui-monospace,monospace;white-space:pre-wrap;overflow-wrap:anywhere',
  row: 'display:flex;flex-wrap:wrap;gap:8px;margin-top:12px',
  button:
    'padding:6px 12px;border:1px solid #3f424a;border-radius:6px;background:#2b2d32;color:inherit;font-size:13px;cursor:pointer',
  status: 'min-height:16px;margin:12px 0 0;font-size:12px;color:#a2a6af',
}

/** Text children become text nodes, so nothing in an error message is ever read as markup. */
function element<Tag extends keyof HTMLElementTagNameMap>(tag: Tag, style: string, ...children: (Node | string)[]) {
  const node = document.createElement(tag)
  node.style.cssText = style
  node.append(...children)
  return node
}

function panelActions(title: string, error: unknown): PanelAction[] {
  const scope = `child-window.startup-error.${title}`
  const actions: PanelAction[] = [
    {
      name: 'copy',
      run: async (ways) => ways.copyTextWithFallback(await ways.buildCrashDiagnosticsText({ scope, error })),
    },
    { name: 'logs', run: (ways) => ways.openLogDirectory() },
  ]
  // Without a web site openSupportPage answers false instead of failing, which the panel would
  // show as done, so the button is left out then.
  return BUILD.websiteUrl ? [...actions, { name: 'report', run: (ways) => ways.openSupportPage() }] : actions
}

/** Replaces everything in `root` with a panel that says why the window did not start and offers ways out. */
export function renderChildWindowStartupError(root: Element, { title, error }: { title: string; error: unknown }) {
  // Has to come before the first use of t below, which needs a started translator.
  startTranslator()
  const idPrefix = `startup-error-${Date.now().toString(16)}`
  const status = Object.assign(element('p', STYLES.status), { id: `${idPrefix}-status`, role: 'status' })
  const button = (name: string, label: string, onclick: () => unknown) =>
    Object.assign(element('button', STYLES.button, label), { id: `${idPrefix}-${name}`, onclick })

  const buttons = panelActions(title, error).map((action) => {
    const texts = TEXTS[action.name]
    const node = button(action.name, t(texts.label), async () => {
      // The button is disabled while its action runs, so a second click cannot start the same
      // action again.
      Object.assign(node, { disabled: true, textContent: t(texts.working) })
      try {
        // The import stands inside the try, so a module that fails to load shows the failed text
        // instead of leaving the button stuck at work.
        await action.run(await import('./crash-escape'))
        status.textContent = t(texts.done)
      } catch {
        status.textContent = t(texts.failed)
      }
      // Reached after success and failure alike, so the user can try again.
      Object.assign(node, { disabled: false, textContent: t(texts.label) })
    })
    return node
  })
  const reload = button('reload', t(TEXTS.reload), () => location.reload())

  const card = element(
    'div',
    STYLES.card,
    element('h1', STYLES.headline, t(TEXTS.headline, { title: t(title) })),
    element('p', STYLES.hint, t(TEXTS.hint)),
    element('pre', STYLES.message, error instanceof Error ? error.message || error.name : String(error)),
    element('div', STYLES.row, ...buttons, reload),
    status,
  )
  // The old content goes only once the whole panel is built.
  root.replaceChildren(element('div', STYLES.backdrop, card))
}
