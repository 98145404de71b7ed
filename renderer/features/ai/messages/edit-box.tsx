/*
 * Lets the user rewrite a question and reports the new text, or the wish to stop, to its owner.
 * Each change goes to the local state and to questionDrafts, from which the next mount starts. The
 * drafts are not removed here: ChatMessageItem does that when the edit ends.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { nameKeys } from '@renderer/components/text/key-names'
import { useI18n } from '@renderer/components/text/use-i18n'
import { CONFIG } from '@renderer/config/config'
import { I18nKey } from '@shared/i18n/keys'
import { type KeyboardEvent, useState } from 'react'
import { AutosizeTextarea } from '../input/autosize-textarea'

/** What is being made of questions, by their ids, so that scrolling on and looking at another chat lose nothing. */
export const questionDrafts = new Map<number, string>()

interface EditBoxProps {
  messageId: number
  content: string
  onSave: (content: string) => Promise<unknown>
  onCancel: () => void
}

/** The text of a question while the user changes it. */
export function EditBox({ messageId, content, onSave, onCancel }: EditBoxProps) {
  const t = useI18n()
  // An empty draft is a draft too, so the state falls back to the content only on undefined.
  const draft = questionDrafts.get(messageId)
  const [text, setText] = useState(draft ?? content)

  function type(typed: string): void {
    questionDrafts.set(messageId, typed)
    setText(typed)
  }

  function handleKey(event: KeyboardEvent) {
    // While an input method composes, Enter and Escape belong to it and must neither save nor
    // cancel.
    if (event.nativeEvent.isComposing) return
    // Enter saves only together with Cmd or Ctrl, so that alone it can start a new line. The other
    // keys return early and keep their usual effect.
    if (event.key === 'Escape') onCancel()
    else if (event.key !== 'Enter' || !(event.metaKey || event.ctrlKey)) return
    else void onSave(text)
    // Only the keys handled above get this far. Stopping them keeps handlers further up from
    // acting on the same press.
    event.preventDefault()
    event.stopPropagation()
  }

  return (
    <div className="w-full space-y-2">
      <AutosizeTextarea
        // One that scrolls back into view leaves the focus where it is.
        autoFocus={draft === undefined}
        aria-label={t(I18nKey.global.actions.edit)}
        minHeight={48}
        value={text}
        onChange={(event) => type(event.target.value)}
        onFocus={({ target }) => target.setSelectionRange(text.length, text.length)}
        onKeyDown={handleKey}
      />
      <div className="flex items-center justify-end gap-2 text-muted-foreground text-xs">
        <span className="flex-1 truncate">{t(I18nKey.aiChat.editHint)}</span>
        <span className="@max-md:hidden">{t(I18nKey.aiChat.saveHint)}</span>
        <kbd className="rounded border px-1.5 py-0.5 font-sans text-[11px] @max-md:hidden">
          {nameKeys(t, CONFIG.isMac ? 'Cmd+Enter' : 'Ctrl+Enter')}
        </kbd>
        <QmButton size="xs" variant="outline" label={I18nKey.common.cancel} onClick={onCancel} />
        <QmButton size="xs" label={I18nKey.common.send} onClick={() => onSave(text)} />
      </div>
    </div>
  )
}
