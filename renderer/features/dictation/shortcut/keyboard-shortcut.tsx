/*
 * Shows the dialog for one shortcut, with a picture of the keyboard on the left and the settings
 * on the right. Both halves draw from a single editor object, so a key that is recorded or a kind
 * that is chosen on the right lights up on the left at once. The switch between light and dark
 * changes the picture alone, not the window.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { QmModal } from '@renderer/components/dialog/qm-modal'
import { useFollowedState } from '@renderer/components/use-followed-state'
import { useThemeStore } from '@renderer/store/theme.store'
import type { ShortcutActionId } from '@shared/dictation/keys'
import { I18nKey } from '@shared/i18n/keys'
import { ShortcutSettings } from './shortcut-settings'
import { useKeyboardShortcut } from './use-keyboard-shortcut'
import { VirtualKeyboard } from './virtual-keyboard'

const { title, description, theme: themeTexts } = I18nKey.dictation.keyboardShortcut

interface EditorProps {
  shortcutId: ShortcutActionId
  isDark: boolean
  onToggleDark: () => void
  onCancel: () => void
}

/**
 * Holds the editor's state below the modal, so that it goes when the modal's content is unmounted.
 * Moved up into KeyboardShortcut, an unsaved choice would outlive the closing.
 */
function Editor({ shortcutId, isDark, onToggleDark, onCancel }: EditorProps) {
  const editor = useKeyboardShortcut(shortcutId)
  return (
    <div className="grid h-full grid-cols-[3fr_2fr]">
      <div className="flex min-w-0 flex-col items-center justify-center gap-4 border-r p-6">
        <VirtualKeyboard theme={isDark ? 'dark' : 'light'} litKeys={editor.litKeys} isRecording={editor.isRecording} />
        <QmButton
          size="xs"
          variant="ghost"
          label={isDark ? themeTexts.darkTheme : themeTexts.lightTheme}
          onClick={onToggleDark}
        />
      </div>
      <div className="grid min-h-0 min-w-0 p-6">
        <ShortcutSettings editor={editor} onCancel={onCancel} />
      </div>
    </div>
  )
}

interface KeyboardShortcutProps {
  opened: boolean
  onClose: () => void
  shortcutId: ShortcutActionId
  /** How the picture of the keyboard looks at first; as the window does when not given. */
  darkMode?: boolean
}

/** Chooses the key that works everywhere on the desktop. What is not saved is forgotten when it closes. */
export function KeyboardShortcut({ opened, onClose, shortcutId, darkMode }: KeyboardShortcutProps) {
  // The selector returns a boolean, so a change in the theme store renders the dialog again only
  // when dark turns to light or back.
  const isWindowDark = useThemeStore((store) => store.actions.getEffectiveTheme() === 'dark')
  // With ?? a darkMode of false still counts, and gives a light picture in a dark window.
  const [isDark, setIsDark] = useFollowedState(darkMode ?? isWindowDark, false)
  return (
    <QmModal
      opened={opened}
      onClose={onClose}
      title={title}
      desc={description}
      className="h-160 max-h-[90vh] max-w-[90vw] md:max-w-5xl"
      headerClassName="border-b"
      bodyClassName="p-0"
    >
      <Editor shortcutId={shortcutId} isDark={isDark} onToggleDark={() => setIsDark(!isDark)} onCancel={onClose} />
    </QmModal>
  )
}
