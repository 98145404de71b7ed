/*
 * Edits a list of strings as removable badges, with a text input behind them for the next one.
 * Typed separators, Enter, Tab, pastes and blur all hand candidates to one function, which filters
 * them and tells whether the list grew. Callers clear the typed text only on that answer, so a
 * refused word stays visible. Additions and removals both end in a single place that stores the
 * new list and reports it to the owner.
 */
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import { X } from 'lucide-react'
import {
  type ClipboardEvent,
  type FocusEvent,
  type KeyboardEvent,
  type MouseEvent,
  useImperativeHandle,
  useRef,
  useState,
} from 'react'
import { flushSync } from 'react-dom'
import { Badge } from '../display/badge'
import { ControlFrame, type FrameProps, splitFrame } from '../frame/control-frame'
import { useI18n } from '../text/use-i18n'
import { useFollowedState } from '../use-followed-state'
import type { InputProps } from './input'

type Replaced = 'value' | 'defaultValue' | 'onChange' | 'error' | 'startIcon' | 'endIcon' | 'containerClassName'

/**
 * className styles the box around the badges; the remaining input attributes go to the inner
 * input.
 */
export interface TagsInputProps extends Omit<InputProps, Replaced> {
  value?: string[]
  defaultValue?: string[]
  onChange?: (tags: string[]) => void
  /** 0 means no limit. */
  maxTags?: number
  splitChars?: string[]
  clearable?: boolean
  allowDuplicates?: boolean
}

const CROSS =
  'qm-motion-highlight grid shrink-0 place-items-center rounded-sm text-muted-foreground hover:bg-accent hover:text-foreground'

export function TagsInput(props: TagsInputProps) {
  const { value, defaultValue = [], onChange, maxTags = 0, splitChars = [',', ';'], ...others } = props
  const { clearable = true, allowDuplicates = false, placeholder, disabled, className, ref, ...field } = others
  const t = useI18n()
  const [tags, setTags] = useFollowedState(value, defaultValue)
  const [text, setText] = useState('')
  const input = useRef<HTMLInputElement>(null)
  // A ref, because the handlers need the current answer at once and nothing drawn depends on it.
  const isComposing = useRef(false)
  // The owner's ref gets the real input element, while the component keeps its own ref to move the
  // focus.
  useImperativeHandle(ref, () => input.current as HTMLInputElement)
  const isFull = (list: string[]) => maxTags > 0 && list.length >= maxTags

  function replace(next: string[]) {
    setTags(next)
    onChange?.(next)
  }

  // Trims the candidates and skips empty ones, duplicates and those beyond the limit. The checks
  // run against the growing copy, so a word that occurs twice in one paste is added once. A whole
  // batch causes at most one onChange call, and none if nothing was added.
  function add(candidates: string[]): boolean {
    const next = [...tags]
    for (const tag of candidates.map((candidate) => candidate.trim())) {
      if (tag && !isFull(next) && (allowDuplicates || !next.includes(tag))) next.push(tag)
    }
    if (next.length > tags.length) replace(next)
    return next.length > tags.length
  }

  function handleKey(event: KeyboardEvent) {
    // While an input method is composing, Enter confirms its suggestion and Backspace edits its
    // text, so neither may touch the tags.
    if (isComposing.current || event.nativeEvent.isComposing) return
    if (event.key === 'Enter' || event.key === 'Tab') {
      // Enter is swallowed even when the text was refused, so that it cannot submit a surrounding
      // form.
      const isAdded = add([text])
      if (isAdded) setText('')
      // Tab moves on when the text was refused; otherwise a duplicate would trap the keyboard.
      if (isAdded || event.key === 'Enter') event.preventDefault()
    } else if (event.key === 'Backspace' && text === '' && tags.length > 0) replace(tags.slice(0, -1))
  }

  function handleText(next: string) {
    // Only a separator at the very end of the text completes a tag: typing b and a comma adds b.
    // If a is already in the list, typing it again with a comma drops the comma and leaves a in
    // the field.
    if (isComposing.current || !splitChars.includes(next.slice(-1))) return setText(next)
    const tag = next.slice(0, -1)
    setText(add([tag]) ? '' : tag)
  }

  function handlePaste(event: ClipboardEvent<HTMLInputElement>) {
    // The browser's own insertion is suppressed, because the pasted text becomes tags and not
    // field content.
    event.preventDefault()
    const pasted = event.clipboardData.getData('text/plain')
    // Each separator becomes a line break first, so one split covers separators and lines alike.
    // The empty piece between \r and \n is discarded by add.
    add(splitChars.reduce((lines, separator) => lines.replaceAll(separator, '\n'), pasted).split(/[\r\n]/))
    const { selectionStart, selectionEnd } = event.currentTarget
    // As in a normal paste, selected text is removed; the rest of the typed word stays.
    setText(text.slice(0, selectionStart ?? 0) + text.slice(selectionEnd ?? 0))
  }

  /** Whoever types a word and goes straight to the form's button means that word too. */
  function handleBlur(event: FocusEvent<HTMLInputElement>) {
    // When the whole window loses focus, the document still names this field as its active
    // element. The half-typed word is then kept for the return.
    const hasLeftOnlyTheWindow = document.activeElement === event.target
    if (!hasLeftOnlyTheWindow && add([text])) setText('')
    field.onBlur?.(event)
  }

  /** The pressed cross goes away, so a keyboard's focus moves to the field, which may be enabled only by now. */
  function removeByCross(event: MouseEvent, remaining: string[]) {
    // The shorter list must be rendered before the focus call, since a full list disables the
    // field and a disabled input cannot take focus.
    flushSync(() => replace(remaining))
    // A click made by the keyboard has a detail of 0, while pointer clicks count from 1 and leave
    // the focus alone.
    if (event.detail === 0) input.current?.focus()
  }

  const canClear = clearable && tags.length > 0 && !disabled
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents lint/a11y/noStaticElementInteractions: the box only widens the field's target for the pointer
    <div
      data-invalid={field['aria-invalid'] || undefined}
      aria-disabled={disabled || undefined}
      className={cn(
        'qm-field qm-motion-highlight relative flex min-h-9 cursor-text flex-wrap items-center gap-1 p-1.5',
        canClear && 'pr-8',
        disabled && 'cursor-not-allowed opacity-50',
        className,
      )}
      // The field keeps the focus, and with it the word that is half typed.
      onMouseDown={(event) => event.target === input.current || event.preventDefault()}
      onClick={(event) => (event.target as Element).closest('button') ?? input.current?.focus()}
    >
      {tags.map((tag, index) => (
        <Badge
          key={`${index}:${tag}`}
          variant="secondary"
          className={cn('max-w-full px-2 font-normal', !disabled && 'pr-0.5')}
        >
          <span className="truncate">{tag}</span>
          {!disabled && (
            <button
              type="button"
              aria-label={t(I18nKey.kit.removeTag, { tag })}
              className={cn(CROSS, 'size-4')}
              onClick={(event) => removeByCross(event, tags.toSpliced(index, 1))}
            >
              <X size={10} />
            </button>
          )}
        </Badge>
      ))}
      <input
        spellCheck={false}
        {...field}
        ref={input}
        value={text}
        disabled={disabled || isFull(tags)}
        placeholder={tags.length === 0 ? (placeholder ?? t(I18nKey.kit.addTags)) : undefined}
        className="h-5.5 min-w-[min(10rem,100%)] flex-1 basis-0 px-1 text-xs outline-none placeholder:text-muted-foreground"
        onChange={(event) => handleText(event.target.value)}
        onKeyDown={handleKey}
        onPaste={handlePaste}
        onBlur={handleBlur}
        onCompositionStart={() => {
          isComposing.current = true
        }}
        onCompositionEnd={() => {
          isComposing.current = false
        }}
      />
      {canClear && (
        <button
          type="button"
          aria-label={t(I18nKey.kit.clearTags)}
          className={cn(CROSS, 'absolute top-1 right-1 size-6')}
          onClick={(event) => removeByCross(event, [])}
        >
          <X size={14} />
        </button>
      )}
    </div>
  )
}

/**
 * Wraps the tag field in a labelled frame. The separators here are the plain and the full-width
 * comma, unless the caller passes others. Without a placeholder key, the tag field falls back to
 * its own hint.
 */
export function QmTagInput(props: FrameProps & TagsInputProps) {
  const [frame, { placeholder, className, ...field }] = splitFrame(props)
  const t = useI18n()
  return (
    <ControlFrame {...frame} errorClassName="whitespace-normal">
      {(aria) => (
        <TagsInput
          splitChars={[',', '，']}
          {...aria}
          {...field}
          placeholder={placeholder && t(placeholder)}
          className={cn('min-h-20 content-start', className)}
        />
      )}
    </ControlFrame>
  )
}
