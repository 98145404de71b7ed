/*
 * Provides the two bars under the note's text: a menu for the link or image at the caret, and a
 * form for a link's address. The menu follows the editor's state and asks its parent to show the
 * form through `onEditLink`. The form checks what was typed with `toLinkAddress`, changes the
 * document through editor commands, and gives the focus back to the text when it closes.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { Input } from '@renderer/components/input/input'
import { useI18n } from '@renderer/components/text/use-i18n'
import { reportFailure } from '@renderer/features/notes/report-failure'
import { ipcAction } from '@renderer/ipc/action'
import { I18nKey } from '@shared/i18n/keys'
import { type Editor, useEditorState } from '@tiptap/react'
import { ExternalLink, type LucideIcon, Pencil, Trash2, Unlink } from 'lucide-react'
import { type SyntheticEvent, useState } from 'react'
import { toLinkAddress } from './extensions'

// The menus stand under the text, where they cover nothing and the Tab key reaches them.

const BAR = 'flex min-h-10 shrink-0 items-center gap-1 border-t bg-muted px-3 py-1.5 text-xs'
const { link, image } = I18nKey.editing

/**
 * Empty when the caret is in no link: the form then starts blank, and the menu shows nothing.
 */
const addressAtCaret = (editor: Editor): string => editor.getAttributes('link').href ?? ''

function MenuButton({ Icon, ...button }: { tooltip: string; Icon: LucideIcon; onClick: () => unknown }) {
  return <QmTooltipButton {...button} size="icon" variant="ghost" leftSection={<Icon size={14} />} />
}

export function LinkForm({ editor, onClose }: { editor: Editor; onClose: () => void }) {
  const t = useI18n()
  // Read once, when the form appears, so later changes in the editor do not overwrite what is
  // being typed.
  const [text, setText] = useState(() => addressAtCaret(editor))
  const [isRefused, setIsRefused] = useState(false)

  function close() {
    // The focus returns to the text before the form, which holds the focused field, is removed.
    editor.view.focus()
    onClose()
  }

  function save(event: SyntheticEvent) {
    // Submitting a form would otherwise load the page anew.
    event.preventDefault()
    const href = toLinkAddress(text)
    // A refused address leaves the note untouched and the form open with its text, so that it can
    // be corrected.
    if (!href) return setIsRefused(true)
    // A link needs text to sit on. With a selection or an existing link the mark is set there; at
    // a bare caret the typed text is inserted as well and carries the link.
    const hasText = !editor.state.selection.empty || editor.isActive('link')
    // `extendMarkRange` widens a caret inside a link to the whole of it, so that the new address
    // applies to all its text and not to nothing.
    if (hasText) editor.chain().extendMarkRange('link').setLink({ href }).run()
    else editor.commands.insertContent({ type: 'text', text: text.trim(), marks: [{ type: 'link', attrs: { href } }] })
    close()
  }

  return (
    <form className={`${BAR} flex-wrap`} onSubmit={save} onKeyDown={({ key }) => key === 'Escape' && close()}>
      <Input
        autoFocus
        aria-label={t(link.address)}
        placeholder={t(link.address)}
        value={text}
        error={isRefused}
        containerClassName="w-0 min-w-24 flex-1"
        onChange={({ target }) => {
          setText(target.value)
          // The message belongs to the address that was refused, so the next change takes it away.
          setIsRefused(false)
        }}
      />
      <QmButton size="xs" variant="ghost" label={I18nKey.common.cancel} onClick={close} />
      <QmButton size="xs" type="submit" label={I18nKey.common.save} />
      {isRefused && (
        <p role="alert" className="w-full text-destructive">
          {t(link.invalid)}
        </p>
      )}
    </form>
  )
}

async function openLink(address: string): Promise<void> {
  await ipcAction.utils
    .openLink(toLinkAddress(address) ?? address)
    .catch((error) => reportFailure('note.link.open', 'Failed to open a link', error))
}

/** What can be done with the link or the image at the caret. */
export function SelectionMenu({ editor, onEditLink }: { editor: Editor; onEditLink: () => void }) {
  const t = useI18n()
  // The selector runs again as the editor's state changes, and the menu is drawn again only when
  // its result differs.
  const address = useEditorState({ editor, selector: () => addressAtCaret(editor) })
  const isImage = useEditorState({ editor, selector: () => editor.isActive('image') })
  // A function, because a chain collects commands for a single `run()` and each click needs a new
  // one. Focusing comes first, as the click may have moved the focus to the button.
  const chain = () => editor.chain().focus()

  // Asked before the link, so a selected image gets its own menu even where a link address is
  // found too.
  if (isImage) {
    return (
      <div className={BAR}>
        <span className="flex-1 text-muted-foreground">{t(image.label)}</span>
        <MenuButton tooltip={image.remove} Icon={Trash2} onClick={() => chain().deleteSelection().run()} />
      </div>
    )
  }
  if (!address) return null
  return (
    <div className={BAR}>
      <span className="flex-1 truncate text-muted-foreground">{address}</span>
      <MenuButton tooltip={link.open} Icon={ExternalLink} onClick={() => openLink(address)} />
      <MenuButton tooltip={link.edit} Icon={Pencil} onClick={onEditLink} />
      <MenuButton tooltip={link.remove} Icon={Unlink} onClick={() => chain().unsetLink().run()} />
    </div>
  )
}
