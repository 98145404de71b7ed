/*
 * Builds the dialog in which dictation is switched on, set up and tried out, with a picture on the
 * left and the controls on the right. Whether it is open is a flag in the windows store, the model
 * comes from the dictation settings store, and the switch has its own hook. The section at the
 * bottom follows from these: it names what is still lacking or offers a field to dictate into. The
 * button below leads on to the full settings and closes the dialog.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { QmSwitch } from '@renderer/components/choice/switch'
import { QmModal } from '@renderer/components/dialog/qm-modal'
import { Separator } from '@renderer/components/display/separator'
import { FormNotice } from '@renderer/components/form/form-notice'
import { Textarea } from '@renderer/components/input/textarea'
import { useI18n } from '@renderer/components/text/use-i18n'
import { CUSTOM_IMAGE_FILES } from '@renderer/config/resources'
import { QmMicrophone } from '@renderer/features/recording/microphone/qm-microphone'
import { useCheckModel } from '@renderer/services/use-check-model'
import { useDictationConfigStore } from '@renderer/store/dictation/dictation-config.store'
import { useWindowActionsSelector, useWindowsStore } from '@renderer/store/windows.store'
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import { isWhisperModel } from '@shared/models/whisper-models'
import { toPageAddress } from '@shared/page-address'
import { SettingTabType } from '@shared/types/enums'
import { Info, TriangleAlert } from 'lucide-react'
import { DictationLanguage, DictationModel } from '../options/model-and-language'
import { ShortcutRow, useDictationKey, useDictationKeyText } from '../options/shortcut-row'
import { PendingChanges } from '../settings/pending-changes'
import { useDictationSwitch } from '../switch/use-dictation-switch'
import { DictationAnimation } from './dictation-animation'

const { actions: labels, status, quickStart, introduceTexts } = I18nKey.dictation

/**
 * `title` and `hint` are text keys and are translated here. The role `status` lets a screen reader
 * announce the notice when it appears, without interrupting.
 */
function Notice({ title, hint, isWarning }: { title: string; hint: string; isWarning?: boolean }) {
  const t = useI18n()
  // The capital letter matters: JSX would take a lowercase name for an HTML element.
  const Icon = isWarning ? TriangleAlert : Info
  return (
    <div
      role="status"
      className={cn('flex gap-2.5 rounded-lg px-3 py-2.5', isWarning ? 'bg-warning/10 text-warning' : 'bg-muted')}
    >
      <Icon size={16} className="mt-0.5 shrink-0" />
      <div className="space-y-0.5">
        <p className="font-medium text-sm">{t(title)}</p>
        <p className={cn('text-xs', !isWarning && 'text-muted-foreground')}>{t(hint)}</p>
      </div>
    </div>
  )
}

/** A field like that of any other program, to try dictation in. */
function TestBox() {
  const t = useI18n()
  const key = useDictationKeyText()
  // The field has neither a value nor a change handler, so the text stays in the page alone and is
  // gone once the field is removed.
  return (
    <div className="space-y-1">
      <Textarea
        aria-label={t(quickStart.testHint)}
        placeholder={`${t(labels.dictationInputPlaceholder)} (${key})`}
        data-testid="dictation-test-box"
        className="h-16"
      />
      <p className="text-muted-foreground text-xs">{t(quickStart.testHint)}</p>
    </div>
  )
}

/**
 * Below the line stands exactly one of three things: a notice that the shortcut is off, a warning
 * that there is no model, or the test field. The shortcut is checked first, so someone who lacks
 * both is told of one thing at a time.
 */
function TryOut({ isEnabled }: { isEnabled: boolean }) {
  const { isNotHaveModel } = useCheckModel()
  // A shortcut that is not there counts as one that is off.
  const hasKey = useDictationKey()?.enabled ?? false
  // With dictation and shortcut both off, the whole section goes, line included. Past this point a
  // missing shortcut means that dictation is on, which is when the notice matters. An enabled
  // shortcut keeps the section even while the switch is off.
  if (!hasKey && !isEnabled) return null
  return (
    <>
      <Separator />
      {!hasKey && <Notice title={status.shortcutDisabled} hint={status.shortcutDisabledHint} />}
      {hasKey && isNotHaveModel && <Notice isWarning title={status.noModel} hint={status.noModelHint} />}
      {hasKey && !isNotHaveModel && <TestBox />}
    </>
  )
}

/**
 * Only the middle part scrolls; the heading above and the settings button below stay in view in a
 * low window.
 */
function DictationSetUp({ onOpenSettings }: { onOpenSettings: () => void }) {
  const t = useI18n()
  // Decides whether a language can be chosen: that row exists only for Whisper models, and comes
  // or goes as soon as another model is picked.
  const model = useDictationConfigStore((store) => store.general.model)
  // `isBusy` locks the switch while a change is under way, so that a second one cannot be started
  // from here. The same `isEnabled` goes to the switch and to `TryOut`, which keeps them in
  // agreement.
  const { isEnabled, isBusy, error, toggle } = useDictationSwitch()
  return (
    <div className="flex h-full flex-col gap-3 p-5">
      <div className="space-y-1 pr-8">
        <h2 className="font-semibold text-lg">{t(I18nKey.home.mainCards.dictation.title)}</h2>
        <p className="text-muted-foreground text-xs">{t(introduceTexts.main)}</p>
      </div>
      <div className="-mx-1 flex min-h-0 flex-1 flex-col gap-2 overflow-y-auto px-1">
        <QmSwitch
          label={labels.enableDictationTitle}
          value={isEnabled}
          disabled={isBusy}
          dataTestId="dictation-switch"
          onChange={toggle}
        />
        {error && <FormNotice isError>{t(error)}</FormNotice>}
        <PendingChanges />
        <ShortcutRow />
        <Separator />
        <DictationModel label={I18nKey.params.model} />
        {isWhisperModel(model) && <DictationLanguage label={I18nKey.settings.general.language} />}
        <div className="space-y-1">
          <p className="font-medium text-sm">{t(labels.defaultMicrophone)}</p>
          <QmMicrophone isDisplayToggleBtn={false} isVoicePlaceholder={false} isFullWidth />
        </div>
        <TryOut isEnabled={isEnabled} />
      </div>
      <QmButton size="sm" variant="outline" className="self-end" label={labels.openSettings} onClick={onOpenSettings} />
    </div>
  )
}

/** Everything that it takes to dictate for the first time. */
export function DictationModal() {
  // Picks the one flag, so that changes to other windows in the store do not render this dialog
  // again.
  const opened = useWindowsStore((store) => store.dictationModal)
  const { setDictationModal, openSettingModal } = useWindowActionsSelector()

  // Opens the settings on the dictation tab. Clearing the flag is what closes this dialog, as it
  // has no open state of its own.
  function openSettings() {
    openSettingModal(SettingTabType.Dictation)
    setDictationModal(false)
  }

  // The header is off, so the heading in `DictationSetUp` is the one in view. The body takes 65%
  // of the window height within limits: 520px of 800px, but 600px of 1000px, where 650px would be
  // too much. In a window of 600px, the 390px are raised to 500px.
  return (
    <QmModal
      size="3xl"
      opened={opened}
      onClose={() => setDictationModal(false)}
      title={I18nKey.home.mainCards.dictation.title}
      withHeader={false}
      bodyClassName="flex h-[65vh] max-h-[600px] min-h-[min(500px,90vh)] overflow-hidden p-0"
      contentTestId="dictation-modal"
    >
      <div
        className="grid w-1/2 place-items-center overflow-hidden bg-center bg-cover"
        style={{ backgroundImage: `url(${toPageAddress(CUSTOM_IMAGE_FILES.bgPro)})` }}
      >
        <DictationAnimation />
      </div>
      <div className="w-1/2 min-w-0">
        <DictationSetUp onOpenSettings={openSettings} />
      </div>
    </QmModal>
  )
}
