/*
 * Builds the file chooser and keeps it in step with the folder it shows. Moving anywhere goes
 * through enter, which has the other side list the place and then takes over the folder it answers
 * with. Submitting goes through choose, whose verdict can refuse with a text or lead into another
 * folder. The handlers share the current folder and mayReplace, the consent to overwrite.
 */
import { humanFileSize } from '@shared/utils/file-size'
import type { FileChooserView, Listing } from '../../dialogs/requests'
import { type Ask, element } from './element'

/** A list's option holds plain text only, so the style sheet sets the size and the date beside the name. */
function optionFor({ name, isFolder, bytes, modifiedAt }: Listing['entries'][number], dates: Intl.DateTimeFormat) {
  // For notes.txt the value is ./notes.txt; the list's change handler cuts those two characters
  // off before filling the name field.
  const option = element('option', { value: `./${name}`, className: isFolder ? 'folder' : '', title: name }, name)
  if (!isFolder && bytes !== undefined) option.dataset.size = humanFileSize(bytes, true)
  if (modifiedAt !== undefined) option.dataset.date = dates.format(modifiedAt)
  return option
}

export async function showFileChooser(view: FileChooserView, ask: Ask): Promise<void> {
  const { texts, mode } = view
  let folder = view.folder
  let mayReplace = false
  const dates = new Intl.DateTimeFormat(view.locale, { dateStyle: 'medium', timeStyle: 'short' })

  const button = (label: string, onclick: () => unknown) => element('button', { type: 'button', onclick }, label)
  const whereabouts = element('output', {})
  const notice = element('span', { role: 'alert' })
  const list = element('select', { size: 2, multiple: view.isMultiple, ariaLabel: texts.contents })
  const name = element('input', { value: view.name, placeholder: texts.name, ariaLabel: texts.name })
  const filter = element('select', { ariaLabel: texts.fileType, hidden: mode === 'folder' || !view.filters.length })
  filter.append(...view.filters.map((entry) => element('option', {}, entry.name)))
  const accept = element('button', { className: 'main' }, texts[mode])

  function tell(text: string, isReplaceQuestion = false): void {
    notice.textContent = text
    // Any other notice withdraws the consent, so a changed name or selection has to be asked about
    // again.
    mayReplace = isReplaceQuestion
    accept.textContent = mayReplace ? texts.replace : texts[mode]
  }

  async function enter(place: string): Promise<void> {
    // Without filters selectedIndex is -1. A listing that fails leaves the old folder and its
    // entries in place.
    const listing = await ask('list', folder, place, filter.selectedIndex).catch(() => undefined)
    tell(listing ? '' : texts.cannotOpen)
    if (!listing) return
    whereabouts.value = folder = listing.folder
    list.replaceChildren(...listing.entries.map((entry) => optionFor(entry, dates)))
  }

  async function choose(): Promise<void> {
    // A typed name wins over the selection, which counts only while the field is empty.
    const names = name.value ? [name.value] : [...list.selectedOptions].map(({ value }) => value)
    const verdict = await ask('choose', folder, names, mayReplace)
    // After the question about replacing, the next submit carries mayReplace as true; after any
    // other refusal it is false.
    if (verdict.type === 'refused') tell(texts[verdict.reason], verdict.reason === 'replaceQuestion')
    if (verdict.type !== 'enter') return
    name.value = view.name
    await enter(verdict.folder)
  }

  async function createFolder(): Promise<void> {
    if (!name.value) return tell(texts.typeFolderName)
    const created = await ask('createFolder', folder, name.value).catch(() => undefined)
    if (!created) return tell(texts.cannotCreate)
    name.value = view.name
    await enter(created)
  }

  const selected = () => list.selectedOptions[0]
  // The class name doubles as the mark of a folder: it is empty for files, and with nothing
  // selected neither branch acts.
  const openSelected = () => (selected()?.className ? enter(list.value) : selected() && choose())
  list.ondblclick = openSelected
  list.onkeydown = (event) => {
    if (event.key !== 'Enter') return
    event.preventDefault()
    openSelected()
  }
  list.onchange = () => {
    // Outside saving, a name left in the field would override the new selection in choose. When
    // saving, picking a folder keeps the name already typed.
    if (mode !== 'save') name.value = ''
    else if (!selected()?.className) name.value = list.value.slice('./'.length)
    tell('')
  }
  name.oninput = () => tell('')
  filter.onchange = () => enter('.')

  const up = Object.assign(
    button('↑', () => enter('..')),
    { ariaLabel: texts.up, title: texts.up },
  )
  const create = Object.assign(button(texts.newFolder, createFolder), { hidden: mode === 'file' })
  const places = element('nav', {}, ...view.places.map((place) => button(place.name, () => enter(place.path))))
  const form = element(
    'form',
    {},
    element('header', {}, up, whereabouts, create),
    element('main', {}, places, list),
    element('div', { className: 'row' }, name, filter),
    element(
      'footer',
      {},
      notice,
      button(texts.cancel, () => ask('finish')),
      accept,
    ),
  )
  form.onsubmit = (event) => {
    event.preventDefault()
    void choose()
  }
  // Filled before it is attached, so the form never appears with an empty list that is still
  // loading.
  await enter('.')
  document.body.append(form)
  name.focus()
}
