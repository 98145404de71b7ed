import './rich-text.css'
import { ScrollArea } from '@renderer/components/scroll/scroll-area'
import { EditorContent, getHTMLFromFragment, useEditor, useEditorState } from '@tiptap/react'
import { type ClipboardEvent, type MouseEvent, useState } from 'react'
import { EXTENSIONS } from './extensions'
import { insertImage } from './images'
import { LinkForm, SelectionMenu } from './selection-menus'
import { EditorToolbar } from './toolbar'

interface RichTextEditorProps {
  /** HTML. It is read once, and showing it is no change. */
  defaultValue: string
  label: string
  placeholder: string
  /** The HTML is made only when it is read: with pictures in it, that takes too long for every key. */
  onChange: (readHtml: () => string) => void
}

/** A plain click puts the caret into a link. With Ctrl or Cmd it opens. */
function keepLinkClosed(event: MouseEvent): void {
  if (!event.ctrlKey && !event.metaKey) event.preventDefault()
}

export function RichTextEditor({ defaultValue, label, placeholder, onChange }: RichTextEditorProps) {
  const [isEditingLink, setIsEditingLink] = useState(false)
  const editor = useEditor({
    extensions: EXTENSIONS,
    content: defaultValue,
    // Blanks stay as they were typed.
    parseOptions: { preserveWhitespace: true },
    // An open dialog keeps the keyboard: what is typed there must not change the note behind it.
    autofocus: document.activeElement?.closest('[role$=dialog][data-open]') ? false : 'end',
    editorProps: {
      attributes: { class: 'qm-rich-text', role: 'textbox', 'aria-multiline': 'true', 'aria-label': label },
    },
    onUpdate: ({ transaction: { docChanged, doc } }) => {
      // The editor itself adds an empty paragraph after a closing list or image.
      if (docChanged) onChange(() => getHTMLFromFragment(doc.content, doc.type.schema))
    },
  })
  const isBlank = useEditorState({ editor, selector: () => editor.isEmpty && editor.state.doc.childCount === 1 })
  const editLink = () => setIsEditingLink(true)

  /** Office programs put a picture of the copied text beside it; then the text is meant. */
  function pasteImage({ clipboardData }: ClipboardEvent) {
    const [file] = clipboardData.files
    if (file?.type.startsWith('image/') && !clipboardData.getData('text/plain')) void insertImage(editor, file)
  }

  return (
    <div className="flex size-full flex-col">
      <EditorToolbar editor={editor} onEditLink={editLink} />
      <ScrollArea className="flex-1" viewportProps={{ tabIndex: -1, className: '*:grid *:grid-cols-1' }}>
        {isBlank && (
          <p
            aria-hidden
            className="pointer-events-none absolute px-4 py-3 text-muted-foreground text-sm leading-relaxed"
          >
            {placeholder}
          </p>
        )}
        <EditorContent editor={editor} onPaste={pasteImage} onClick={keepLinkClosed} />
      </ScrollArea>
      {isEditingLink ? (
        <LinkForm editor={editor} onClose={() => setIsEditingLink(false)} />
      ) : (
        <SelectionMenu editor={editor} onEditLink={editLink} />
      )}
    </div>
  )
}
