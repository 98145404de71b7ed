/*
 * Keeps two versions of a shortcut, the one last saved and the one being edited, and derives from
 * them what is lit, checked and ready to save. Recording writes its result into the edited one,
 * which is then checked; only save() passes it to the shortcut store.
 */
import { useShortcutActionsSelector, useShortcutStore } from '@renderer/store/dictation/shortcut.store'
import { sendError, sendSuccess } from '@renderer/utils/notification'
import { getPresetKeys, type ShortcutActionId, type StandardShortcut, TriggerType } from '@shared/dictation/keys'
import { I18nKey } from '@shared/i18n/keys'
import { useState } from 'react'
import { getCurrentPlatform } from './key-names'
import { useShortcutRecording } from './use-shortcut-recording'
import { useShortcutValidation } from './use-shortcut-validation'

/**
 * An id without a stored shortcut counts as Fn without keys.
 */
function readStored(id: ShortcutActionId): StandardShortcut {
  const { triggerType = TriggerType.FN_KEY, keys = [] } = useShortcutStore.getState().configs.get(id) ?? {}
  return { triggerType, keys }
}

/**
 * The order of the keys counts: Control, K differs from K, Control.
 */
const isSame = (one: StandardShortcut, other: StandardShortcut) =>
  one.triggerType === other.triggerType && one.keys.join() === other.keys.join()

/** What the editor shows of a shortcut from its opening to its closing. */
export function useKeyboardShortcut(id: ShortcutActionId) {
  const { updateShortcut } = useShortcutActionsSelector()
  // Read once, at the first render; later changes in the store do not reach an open editor.
  const [saved, setSaved] = useState(() => readStored(id))
  const [shortcut, setShortcut] = useState(saved)
  const isCustom = shortcut.triggerType === TriggerType.CUSTOM
  const setCustomKeys = (keys: string[]) => setShortcut({ triggerType: TriggerType.CUSTOM, keys })
  const { pressedKeys, isRecording, toggleRecording, dropRecording } = useShortcutRecording(setCustomKeys)
  // A preset needs no keys of its own; a custom shortcut without any is neither checked nor saved.
  const hasKeys = !isCustom || shortcut.keys.length > 0
  const check = useShortcutValidation(hasKeys && !isRecording ? shortcut : undefined)

  /** The saved combination comes back with its kind. */
  function chooseType(triggerType: TriggerType): void {
    if (triggerType === shortcut.triggerType) return
    // Has to come first: a recording that finished later would call setCustomKeys and turn the
    // kind back to custom.
    dropRecording()
    setShortcut(triggerType === saved.triggerType ? saved : { triggerType, keys: [] })
  }

  async function save(): Promise<void> {
    if (await updateShortcut(id, shortcut)) {
      setSaved(shortcut)
      sendSuccess(I18nKey.success.operationSuccess, { variant: 'hud' })
      return
    }
    // The shortcut that worked so far must not be lost to one that was refused.
    await updateShortcut(id, saved)
    // The refused choice stays in the editor, so the user can change it or try again.
    sendError(I18nKey.dictation.keyboardShortcut.validation.saveError)
  }

  return {
    shortcut,
    litKeys: pressedKeys ?? (isCustom ? shortcut.keys : getPresetKeys(shortcut.triggerType, getCurrentPlatform())),
    isRecording,
    check,
    canSave: hasKeys && !isRecording && check.state !== 'invalid' && !isSame(shortcut, saved),
    chooseType,
    setCustomKeys,
    toggleRecording,
    save,
  }
}

export type ShortcutEditor = ReturnType<typeof useKeyboardShortcut>
