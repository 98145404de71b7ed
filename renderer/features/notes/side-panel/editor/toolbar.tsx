/*
 * Draws the note editor's formatting bar from a table of tools grouped into sections. Each tool
 * carries what a click runs on the editor and, if it can be on or off, how to read that from the
 * editor. The table is built once when the module loads and holds i18n keys as labels. The
 * component follows the editor's state, looks up each button's pressed state by label, and passes
 * the caller's link callback to whichever tool is clicked.
 */
import { Toolbar } from '@base-ui/react/toolbar'
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { useI18n } from '@renderer/components/text/use-i18n'
import { I18nKey } from '@shared/i18n/keys'
import { type ChainedCommands, type Editor, useEditorState } from '@tiptap/react'
import {
  Bold,
  Code,
  Heading1,
  Heading2,
  Heading3,
  Image,
  Italic,
  Link,
  List,
  ListOrdered,
  type LucideIcon,
  Minus,
  RemoveFormatting,
  SquareCode,
  Strikethrough,
  TextQuote,
  Underline,
} from 'lucide-react'
import { chooseImage } from './images'

interface Tool {
  label: string
  Icon: LucideIcon
  /**
   * The result is ignored, so a tool may return a boolean, a promise or nothing. Each tool gets
   * both arguments, which lets the click handler treat them all alike.
   */
  run(editor: Editor, onEditLink: () => void): unknown
  /** Only a tool that switches something on and off has it. */
  isOn?(editor: Editor): boolean
}

type Command = (chain: ChainedCommands) => ChainedCommands

/**
 * Without `type` the tool gets no `isOn`, as with clearing the format or adding a divider.
 * `attributes` narrows the check: with `{ level: 2 }` the heading tool is on in a level 2 heading,
 * but not in a level 1 heading.
 */
function tool(label: string, Icon: LucideIcon, command: Command, type?: string, attributes?: object): Tool {
  return {
    label,
    Icon,
    // The chain only collects steps until `run()` applies them together. `focus()` goes first, so
    // the user can type on in the text after the click.
    run: (editor) => command(editor.chain().focus()).run(),
    isOn: type ? (editor) => editor.isActive(type, attributes) : undefined,
  }
}

const heading = (label: string, Icon: LucideIcon, level: 1 | 2 | 3) =>
  tool(label, Icon, (chain) => chain.toggleHeading({ level }), 'heading', { level })

const { style, format, block, link, image } = I18nKey.editing

/**
 * Labels must be unique across all sections: they key the record of pressed states as well as the
 * buttons, and two tools with one label would light up together. A section's first label also keys
 * its group.
 */
const SECTIONS: Tool[][] = [
  [heading(style.heading1, Heading1, 1), heading(style.heading2, Heading2, 2), heading(style.heading3, Heading3, 3)],
  [
    tool(format.bold, Bold, (chain) => chain.toggleBold(), 'bold'),
    tool(format.italic, Italic, (chain) => chain.toggleItalic(), 'italic'),
    tool(format.underline, Underline, (chain) => chain.toggleUnderline(), 'underline'),
    tool(format.strike, Strikethrough, (chain) => chain.toggleStrike(), 'strike'),
    tool(format.code, Code, (chain) => chain.toggleCode(), 'code'),
    tool(format.clear, RemoveFormatting, (chain) => chain.unsetAllMarks().clearNodes()),
  ],
  [
    tool(block.bulletList, List, (chain) => chain.toggleBulletList(), 'bulletList'),
    tool(block.orderedList, ListOrdered, (chain) => chain.toggleOrderedList(), 'orderedList'),
    tool(block.quote, TextQuote, (chain) => chain.toggleBlockquote(), 'blockquote'),
    tool(block.code, SquareCode, (chain) => chain.toggleCodeBlock(), 'codeBlock'),
  ],
  [
    { label: link.add, Icon: Link, run: (_, onEditLink) => onEditLink() },
    { label: image.add, Icon: Image, run: chooseImage },
    tool(block.divider, Minus, (chain) => chain.setHorizontalRule()),
  ],
]

/** One stop for the Tab key; the arrow keys move within it. */
export function EditorToolbar({ editor, onEditLink }: { editor: Editor; onEditLink: () => void }) {
  const t = useI18n()
  const states = useEditorState({
    editor,
    // A tool without `isOn` yields undefined rather than false, so React leaves `aria-pressed` off
    // and the button is not announced as a toggle.
    selector: () => Object.fromEntries(SECTIONS.flat().map(({ label, isOn }) => [label, isOn?.(editor)])),
  })
  return (
    <Toolbar.Root
      aria-label={t(I18nKey.editing.toolbar)}
      className="flex shrink-0 flex-wrap gap-x-2 border-b px-2 py-1"
    >
      {SECTIONS.map((tools) => (
        <div key={tools[0]?.label} className="flex">
          {tools.map(({ label, Icon, run }) => (
            <Toolbar.Button
              key={label}
              aria-pressed={states[label]}
              // The caret stays in the text, so that the next character is not lost on a button.
              onMouseDown={(event) => event.preventDefault()}
              onClick={() => void run(editor, onEditLink)}
              render={
                <QmTooltipButton
                  size="icon"
                  variant="ghost"
                  tooltip={label}
                  leftSection={<Icon size={14} />}
                  className="text-muted-foreground aria-pressed:bg-primary/10 aria-pressed:text-primary"
                />
              }
            />
          ))}
        </div>
      ))}
    </Toolbar.Root>
  )
}
