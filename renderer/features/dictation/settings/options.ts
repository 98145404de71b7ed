/*
 * Holds the choices of the segmented controls in the dictation settings, pairing each stored
 * config value with its text keys. The general and shortcut sections pick their lists from the one
 * object.
 */
import {
  DictationSaveOption,
  DictationShortcutMode,
  DictationTypingMethod,
  EngineMemoryMode,
} from '@renderer/store/dictation/dictation-config-data'
import { I18nKey } from '@shared/i18n/keys'

const texts = I18nKey.settings.dictation
/**
 * This `saveOptions` is a group of text keys; the list of the same name inside `OPTIONS` is what
 * the control gets.
 */
const { shortcutModes, saveOptions } = texts

/**
 * Built once at load, so each render gets the same arrays. That works because the labels are keys:
 * translated texts would stay in the language they were built with.
 */
const OPTIONS = {
  engineMemoryModeOptions: [
    {
      label: texts.engineMemoryModeOnDemand,
      value: EngineMemoryMode.OnDemand,
      tooltip: texts.engineMemoryModeOnDemandDesc,
    },
    {
      label: texts.engineMemoryModeResident,
      value: EngineMemoryMode.Resident,
      tooltip: texts.engineMemoryModeResidentDesc,
    },
  ],
  shortcutModeOptions: [
    {
      label: shortcutModes.shortPress,
      value: DictationShortcutMode.SHORT_PRESS,
      tooltip: shortcutModes.shortPressDesc,
    },
    { label: shortcutModes.longPress, value: DictationShortcutMode.LONG_PRESS, tooltip: shortcutModes.longPressDesc },
    {
      label: shortcutModes.doubleClick,
      value: DictationShortcutMode.DOUBLE_CLICK,
      tooltip: shortcutModes.doubleClickDesc,
    },
  ],
  saveOptions: [
    { label: saveOptions.none, value: DictationSaveOption.NONE },
    { label: saveOptions.save, value: DictationSaveOption.SAVE },
  ],
  typingMethodOptions: [
    { label: texts.typingMethodDirect, value: DictationTypingMethod.Direct },
    { label: texts.typingMethodInstant, value: DictationTypingMethod.Instant },
  ],
}

/** What the segmented controls offer. They translate the texts themselves. */
export const useSettingDictationOptions = () => OPTIONS
