/*
 * Draws one dialog in its document and sends back the answer. Once the DOM stands it asks for a
 * view, builds a message box or the file chooser from it, and reports ready last, whether or not
 * that worked. Answers travel through the same ask: a button gives its index, Escape finishes
 * without one.
 */
import type { PageShell } from '@shared/types/page-shell'
import type { MessageBoxView } from '../../dialogs/requests'
import { type Ask, element } from './element'
import { showFileChooser } from './file-chooser'

declare const pageShell: PageShell

const ask = ((name, ...args) => pageShell.invoke(name, ...args)) as Ask
const SIGNS = { none: '', info: 'i', question: '?', warning: '!', error: '!' }

function showMessageBox({ type = 'none', message, detail = '', buttons, defaultId = 0 }: MessageBoxView): void {
  // The answer is the button's place in the list: with Save and Cancel and a defaultId of 0, Save
  // is focused and Cancel finishes with 1.
  const choices = buttons.map((label, index) =>
    element('button', { className: index === defaultId ? 'main' : '', onclick: () => ask('finish', index) }, label),
  )
  const sign = element('span', { className: `sign ${type}`, ariaHidden: 'true' }, SIGNS[type])
  const words = element('div', {}, element('h1', {}, message), element('p', {}, detail))
  const box = element('main', { className: 'message', role: 'alertdialog', ariaLabel: message }, sign, words)
  document.body.append(box, element('footer', {}, ...choices))
  choices[defaultId]?.focus()
}

addEventListener('keydown', ({ key }) => key === 'Escape' && ask('finish'))
addEventListener('DOMContentLoaded', async () => {
  try {
    const view = await ask('describe')
    document.documentElement.style.colorScheme = view.theme ?? ''
    if (view.kind === 'message') showMessageBox(view)
    else await showFileChooser(view, ask)
  } finally {
    // Even a dialog that failed has to show, so that it can be dismissed.
    void ask('ready')
  }
})
