import { type KeyboardEvent, useEffect, useEffectEvent, useState } from 'react'
import { useI18n } from '../text/use-i18n'
import { Input, type InputProps } from './input'

interface QmTextInputProps
  extends Pick<InputProps, 'placeholder' | 'startIcon' | 'endIcon' | 'disabled' | 'className' | 'ref'> {
  initialValue?: string
  onChange?: (text: string) => void
  /** Answers whether the text was accepted; with `autoClean` an accepted text is cleared. */
  onEnter?: (text: string) => unknown
  onEsc?: (text: string) => void
  autoClean?: boolean
}

/** A bare field that keeps its own text, for search and replace boxes. Its placeholder is its name. */
export function QmTextInput(props: QmTextInputProps) {
  const { initialValue, onChange, onEnter, onEsc, autoClean, placeholder, ...field } = props
  const t = useI18n()
  const [text, setText] = useState('')
  const report = useEffectEvent((next: string) => onChange?.(next))
  useEffect(() => setText(initialValue ?? ''), [initialValue])
  useEffect(() => {
    report(text)
  }, [text])

  function handleKey(event: KeyboardEvent) {
    if (event.nativeEvent.isComposing) return
    if (event.key === 'Enter' && onEnter?.(text) && autoClean) setText('')
    if (event.key === 'Escape') onEsc?.(text)
  }

  const hint = placeholder && t(placeholder)
  return (
    <Input
      {...field}
      value={text}
      placeholder={hint}
      aria-label={hint}
      onChange={(event) => setText(event.target.value)}
      onKeyDown={handleKey}
    />
  )
}
