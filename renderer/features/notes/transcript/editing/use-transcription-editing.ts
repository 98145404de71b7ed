import type { RunHistory } from '@shared/types/records'
import { useEffect, useMemo } from 'react'
import type { FieldKind } from './drafts'
import { toOneLine } from './field-content'
import { currentRun, runEditor } from './run-editor'

export type EditingHandlers = ReturnType<typeof useTranscriptionEditing>

/** Line breaks can still come in by a drop. */
export function handleTextInput(field: HTMLElement) {
  const text = field.textContent ?? ''
  // The browser keeps an emptied field open with a line break.
  return { text: text === '\n' ? '' : toOneLine(text), index: Number(field.dataset.editIndex ?? 0) }
}

/** The browser keeps one undo list for the whole page, so Ctrl+Z could change a row that the user has left. */
function undoOnlyWhereFocused(event: InputEvent): void {
  if (event.inputType.startsWith('history') && event.target !== document.activeElement) event.preventDefault()
}

export function useTranscriptionEditing(run: RunHistory | null) {
  // A field that is removed while it has the focus reports no blur.
  useEffect(() => () => void runEditor.flush(), [])
  useEffect(() => {
    document.addEventListener('beforeinput', undoOnlyWhereFocused)
    return () => document.removeEventListener('beforeinput', undoOnlyWhereFocused)
  }, [])
  return useMemo(() => {
    const typeInto = (kind: FieldKind) => (field: HTMLElement) => {
      // `run` names the run, but is not renewed by edits.
      const latest = currentRun()
      if (run) runEditor.type(latest?.id === run.id ? latest : run, { kind, ...handleTextInput(field) })
    }
    return {
      typedText: (kind: FieldKind, index: number) => (run ? runEditor.typedText(run.id, kind, index) : undefined),
      onTranscribeInput: typeInto('text'),
      onTranslationInput: typeInto('translation'),
      onBlur: () => void runEditor.flush(),
    }
  }, [run])
}
