import { useI18n } from '@renderer/components/text/use-i18n'
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import { type ClipboardEvent, type ComponentProps, type KeyboardEvent, useLayoutEffect, useRef } from 'react'
import type { FieldKind } from './drafts'
import { paintField, toOneLine } from './field-content'
import { highlighter } from './highlighter'
import type { EditingHandlers } from './use-transcription-editing'

interface FieldProps {
  text: string
  index: number
  editing: EditingHandlers
}

export interface SearchMarks {
  mark?: string
  caseSensitive?: boolean
  /** This row holds the current match. */
  wordInHighlight?: boolean
}

/** An input method confirms its choice with Enter, and must still get it. */
export function preventNewLine(event: KeyboardEvent): void {
  if (event.key === 'Enter' && !event.nativeEvent.isComposing) event.preventDefault()
}

function pasteAsOneLine(event: ClipboardEvent): void {
  event.preventDefault()
  const text = toOneLine(event.clipboardData.getData('text/plain').replace(/^[\r\n]+|[\r\n]+$/g, ''))
  // The only way to insert text that the browser can also undo.
  if (text) document.execCommand('insertText', false, text)
}

function EditableField(props: FieldProps & SearchMarks & { kind: FieldKind } & ComponentProps<'div'>) {
  const { kind, text, index, editing, mark, caseSensitive, wordInHighlight = false, className, ...attributes } = props
  const field = useRef<HTMLDivElement>(null)
  const isComposing = useRef(false)
  const onInput = kind === 'text' ? editing.onTranscribeInput : editing.onTranslationInput

  useLayoutEffect(() => {
    // Touching the text under an input method would break off its word.
    if (!field.current || isComposing.current) return
    const chunks = highlighter(editing.typedText(kind, index) ?? text, mark, caseSensitive)
    paintField(field.current, chunks, index, wordInHighlight)
  }, [kind, text, index, editing, mark, caseSensitive, wordInHighlight])

  return (
    // biome-ignore lint/a11y/useSemanticElements: an input can neither wrap its text nor mark search hits in it
    <div
      {...attributes}
      ref={field}
      role="textbox"
      tabIndex={0}
      contentEditable="plaintext-only"
      spellCheck={false}
      data-edit-index={index}
      className={cn(
        'min-h-[21px] cursor-text whitespace-pre-wrap rounded-xs outline-primary/40 outline-offset-4 focus:text-primary',
        className,
      )}
      onKeyDown={preventNewLine}
      onPaste={pasteAsOneLine}
      onInput={({ currentTarget }) => onInput(currentTarget)}
      onBlur={editing.onBlur}
      onCompositionStart={() => {
        isComposing.current = true
      }}
      onCompositionEnd={() => {
        isComposing.current = false
      }}
    />
  )
}

/** A row's text, with the search's hits marked in it. */
export function QmHighlight(props: FieldProps & SearchMarks) {
  const label = useI18n()(I18nKey.transcription.list.textOfRow, { number: props.index + 1 })
  return <EditableField {...props} kind="text" aria-label={label} data-highlight-token-index={props.index} />
}

/** A row's translation. */
export function EditableContent(props: FieldProps) {
  const label = useI18n()(I18nKey.transcription.list.translationOfRow, { number: props.index + 1 })
  return <EditableField {...props} kind="translation" aria-label={label} />
}
