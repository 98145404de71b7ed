/*
 * Draws the settings half of the shortcut dialog: the kinds to choose from, the field that records
 * a custom combination, the result of the check, and the buttons. Nothing here keeps state; the
 * parts read the editor object and call its functions, and the next render shows the outcome. The
 * field for recording appears only while the custom kind is chosen.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { TriggerTypeIcon } from '@renderer/components/display/trigger-type-icon'
import { useI18n } from '@renderer/components/text/use-i18n'
import { cn } from '@renderer/utils/cn'
import { getCustomShortcutDisplay, SELECTABLE_TRIGGER_TYPES, TriggerType } from '@shared/dictation/keys'
import { I18nKey } from '@shared/i18n/keys'
import { Check, CircleCheck, Clock, TriangleAlert } from 'lucide-react'
import { useId } from 'react'
import { getCurrentPlatform, KEY_TEXTS } from './key-names'
import type { ShortcutEditor } from './use-keyboard-shortcut'
import type { ShortcutCheck } from './use-shortcut-validation'

const { actions, customShortcut, recording, triggerTypes, validation } = I18nKey.dictation.keyboardShortcut

/**
 * Each tile is a label around a real radio input, which is stretched over it and made transparent.
 * Clicks, arrow keys and screen readers thus work as for plain radio buttons, and the label draws
 * the focus outline that the invisible input cannot show.
 */
function TypeTiles({ shortcut, chooseType }: Pick<ShortcutEditor, 'shortcut' | 'chooseType'>) {
  const t = useI18n()
  // Serves twice: as the id of the heading that names the group, and as the name that ties the
  // radio inputs together. Being unique, it keeps them apart from other radio groups on the page.
  const titleId = useId()
  return (
    <section className="space-y-2">
      <h3 id={titleId} className="font-medium text-sm">
        {t(triggerTypes.title)}
      </h3>
      <div role="radiogroup" aria-labelledby={titleId} className="grid grid-cols-2 gap-2">
        {SELECTABLE_TRIGGER_TYPES.map((type) => {
          // The check mark of a tile that is not chosen is shrunk to nothing instead of left out,
          // since only an element that stays in the page can grow and shrink with a transition.
          const isChosen = type === shortcut.triggerType
          return (
            <label
              key={type}
              className={cn(
                'qm-motion-highlight relative flex h-18 flex-col items-center justify-center gap-1.5 rounded-lg border px-2 text-center text-xs outline-ring has-focus-visible:outline-2',
                isChosen ? 'border-primary bg-primary/10 font-medium text-primary' : 'hover:bg-accent',
              )}
            >
              <input
                type="radio"
                name={titleId}
                checked={isChosen}
                onChange={() => chooseType(type)}
                className="absolute inset-0 size-full opacity-0"
              />
              <TriggerTypeIcon type={type} />
              {t(KEY_TEXTS[getCurrentPlatform()][type])}
              <span
                className={cn(
                  'absolute -top-1.5 -right-1.5 rounded-full bg-primary p-0.5 text-primary-foreground transition-transform duration-200',
                  !isChosen && 'scale-0',
                )}
              >
                <Check size={12} strokeWidth={3} />
              </span>
            </label>
          )
        })}
      </div>
    </section>
  )
}

/**
 * The button both starts and stops recording, which is why it reports itself as pressed. Clearing
 * sets an empty list and not another kind, so the field stays in view, and saving is blocked until
 * keys are recorded.
 */
function CustomKeys({ shortcut, isRecording, check, toggleRecording, setCustomKeys }: ShortcutEditor) {
  const t = useI18n()
  // An empty text means that no combination is there: the hint takes its place and the button for
  // clearing goes. A text that is there goes before the hint, also during recording.
  const text = getCustomShortcutDisplay(shortcut.keys, getCurrentPlatform())
  return (
    <section className="space-y-2">
      <div className="flex h-6 items-center justify-between">
        <h3 className="font-medium text-sm">{t(customShortcut.title)}</h3>
        {text && !isRecording && (
          <QmButton size="xs" variant="ghost" label={customShortcut.clear} onClick={() => setCustomKeys([])} />
        )}
      </div>
      <button
        type="button"
        aria-pressed={isRecording}
        onClick={toggleRecording}
        className={cn(
          'qm-motion-highlight relative flex h-11 w-full items-center justify-center rounded-lg border border-input px-3 font-mono text-sm',
          !text && 'font-sans text-muted-foreground',
          isRecording ? 'border-primary bg-primary/10' : 'hover:border-primary',
          check.state === 'invalid' && 'border-destructive',
        )}
      >
        {text || t(isRecording ? customShortcut.recording : customShortcut.placeholder)}
        {isRecording && (
          <span className="absolute right-3 size-2 animate-pulse rounded-full bg-primary">
            <span className="sr-only">{t(recording.indicator)}</span>
          </span>
        )}
      </button>
      <p className="text-balance text-muted-foreground text-xs leading-relaxed">
        {t(isRecording ? customShortcut.recordingTipActive : customShortcut.recordingTipInactive)}
      </p>
    </section>
  )
}

/**
 * Has an entry for each state of the check but "none", which shows nothing. A further state needs
 * its entry here, or CheckNotice finds no icon and no text for it.
 */
const NOTICES = {
  checking: { Icon: Clock, text: validation.validating, className: 'bg-info/10 text-info' },
  valid: { Icon: CircleCheck, text: validation.success, className: 'bg-success/10 text-success' },
  invalid: { Icon: TriangleAlert, text: validation.failed, className: 'bg-destructive/10 text-destructive' },
}

/**
 * The outer element stays in the page even when it is empty, since screen readers announce
 * reliably only what changes inside a status region that was there before. The second line gives
 * the reason, if the check has one.
 */
function CheckNotice({ state, error }: ShortcutCheck) {
  const t = useI18n()
  const notice = state === 'none' ? undefined : NOTICES[state]
  return (
    <div role="status">
      {notice && (
        <div className={cn('flex gap-2 rounded-lg px-3 py-2 text-sm', notice.className)}>
          <notice.Icon size={16} className="mt-0.5 shrink-0" />
          <div>
            <p>{t(notice.text)}</p>
            {error && <p className="text-xs">{t(error)}</p>}
          </div>
        </div>
      )}
    </div>
  )
}

/**
 * While recording runs, neither button can be used: Cancel is disabled here and canSave is false.
 * Recording has to end first. The upper part scrolls by itself, so the buttons stay in view in a
 * low window; its negative margin makes up for the padding that keeps outlines from being cut off.
 */
export function ShortcutSettings({ editor, onCancel }: { editor: ShortcutEditor; onCancel: () => void }) {
  const { shortcut, isRecording } = editor
  return (
    <div className="flex min-h-0 flex-col gap-5">
      <div className="-m-2 flex min-h-0 flex-auto flex-col gap-5 overflow-y-auto p-2">
        <TypeTiles {...editor} />
        {shortcut.triggerType === TriggerType.CUSTOM && <CustomKeys {...editor} />}
        <CheckNotice {...editor.check} />
      </div>
      <div className="grid grid-cols-2 gap-2">
        <QmButton variant="outline" label={actions.cancel} disabled={isRecording} onClick={onCancel} />
        <QmButton
          label={isRecording ? actions.saving : actions.save}
          disabled={!editor.canSave}
          onClick={editor.save}
        />
      </div>
    </div>
  )
}
