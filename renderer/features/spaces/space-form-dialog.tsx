/*
 * Collects a space's name and description in a modal form and hands the trimmed pair to the space
 * store. Both fields are checked as the user types, the name also against the other spaces, and a
 * submit checks again. A save that succeeds closes the dialog, while a failed one keeps the typed
 * text for another try. The fields take their values from `space` at mount alone, so showing
 * another space needs a new mount.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { QmModal } from '@renderer/components/dialog/qm-modal'
import { QmInput } from '@renderer/components/input/qm-input'
import { QmTextarea } from '@renderer/components/input/textarea'
import { useSpaceActionsSelector, useSpaceStore } from '@renderer/store/space.store'
import { cn } from '@renderer/utils/cn'
import { sendError } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import type { Space } from '@shared/types/records'
import { type FormEvent, useId, useRef, useState } from 'react'
import { MAX_DESCRIPTION_LENGTH, MAX_NAME_LENGTH, validateSpaceDescription, validateSpaceName } from './space-rules'

const texts = I18nKey.space

/**
 * The limit changes the colour and cuts nothing off: 21 characters against a limit of 20 read
 * 21/20 in the destructive colour.
 */
function Counter({ text, limit }: { text: string; limit: number }) {
  return (
    <p
      className={cn(
        'mt-1 text-right text-xs tabular-nums',
        text.length > limit ? 'text-destructive' : 'text-muted-foreground',
      )}
    >
      {text.length}/{limit}
    </p>
  )
}

/** Edits `space`, or creates one when none is given. */
export function SpaceFormDialog({ opened, space, onClose }: { opened: boolean; space?: Space; onClose: () => void }) {
  // The submit button sits in the modal's footer, outside the form element, and this id is what
  // ties the two together.
  const formId = useId()
  const nameField = useRef<HTMLInputElement>(null)
  const spaces = useSpaceStore((store) => store.spaces)
  const { addSpace, updateSpace } = useSpaceActionsSelector()
  const [name, setName] = useState(space?.name ?? '')
  // Stays empty until the first change or submit, so a new form does not open with a complaint.
  // The blank name is held back by the button's own `!name.trim()`.
  const [nameError, setNameError] = useState<string>()
  const [description, setDescription] = useState(space?.description ?? '')
  const [isSaving, setIsSaving] = useState(false)
  const descriptionError = validateSpaceDescription(description)

  function checkName(typed: string): boolean {
    // The edited space's own id goes along, or its unchanged name would count as taken.
    const error = validateSpaceName(typed, spaces, space?.id)
    setNameError(error)
    return !error
  }

  async function handleSaveSpaceForm(event: FormEvent): Promise<void> {
    event.preventDefault()
    // `isSaving` turns away a second submit while the first is on its way. The name is checked
    // anew because the spaces may have changed since the last keystroke.
    if (isSaving || !checkName(name) || descriptionError) return
    const fields = { name: name.trim(), description: description.trim() }
    setIsSaving(true)
    try {
      await (space ? updateSpace(space.id, fields) : addSpace(fields))
      onClose()
    } catch {
      // Reset after a failure alone. After a success it stays true while the dialog closes, which
      // is another reason why each opening needs a new mount.
      setIsSaving(false)
      sendError(texts.messages.saveFailed)
    }
  }

  return (
    <QmModal
      withFooter
      size="md"
      opened={opened}
      onClose={onClose}
      title={space ? texts.editSpace : texts.createNewSpace}
      desc={space ? texts.workspaceNameLabel : texts.dialogSubtitle}
      initialFocusRef={nameField}
      footer={
        <>
          <QmButton size="md" variant="outline" label={I18nKey.common.cancel} onClick={onClose} />
          <QmButton
            size="md"
            type="submit"
            form={formId}
            label={space ? I18nKey.common.save : texts.addSpace}
            loading={isSaving}
            disabled={Boolean(nameError || descriptionError) || !name.trim()}
          />
        </>
      }
    >
      <form id={formId} onSubmit={handleSaveSpaceForm}>
        <QmInput
          required
          isMultiline
          label={texts.spaceName}
          placeholder={texts.workspaceNamePlaceholder}
          inputProps={{ ref: nameField }}
          value={name}
          error={nameError}
          onChange={(typed) => {
            setName(typed)
            // Takes the typed text, since `name` still holds the previous value during this
            // render.
            checkName(typed)
          }}
        />
        <Counter text={name} limit={MAX_NAME_LENGTH} />
        <QmTextarea
          label={texts.spaceDescription}
          placeholder={texts.descriptionPlaceholder}
          value={description}
          error={descriptionError}
          onChange={setDescription}
        />
        <Counter text={description} limit={MAX_DESCRIPTION_LENGTH} />
      </form>
    </QmModal>
  )
}
