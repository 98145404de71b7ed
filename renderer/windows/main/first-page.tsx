/*
 * Draws a page with the basic choices: theme, interface language and microphone. Each control
 * shows the value held in a store and hands a new one straight to the matching setter, so there is
 * no draft and nothing to confirm. The language names are built once when the module loads, since
 * they do not depend on the chosen language, whereas the other labels are translated on each
 * render.
 */
import { QmSegmentedControl } from '@renderer/components/choice/qm-segmented-control'
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '@renderer/components/picker/select'
import { useI18n } from '@renderer/components/text/use-i18n'
import { chooseInterfaceLanguage } from '@renderer/services/i18n/i18n'
import { useConfigStore } from '@renderer/store/config.store'
import { useDevicesActionsSelector, useDevicesDataSelector } from '@renderer/store/devices.store'
import { type Theme, useThemeActionsSelector, useThemeDataSelector } from '@renderer/store/theme.store'
import { I18nKey } from '@shared/i18n/keys'
import { Language } from '@shared/types/enums'

/**
 * The order here is the order of the segments. Each value is also the key of its label under the
 * theme options.
 */
const THEMES: Theme[] = ['light', 'dark', 'auto']

/** Each language under its own name. */
const LANGUAGES = Object.values(Language).map((value) => ({
  value,
  label: new Intl.DisplayNames([value], { type: 'language' }).of(value) ?? value,
}))

interface ChoiceProps<Value> {
  /**
   * Already translated. It is the accessible name of both the trigger and the list, as no visible
   * label stands beside them.
   */
  name: string
  value: Value
  options: { value: Value; label: string }[]
  onChange(value: Value): void
}

/**
 * Generic so that onChange receives the same narrow type as value: a Choice of languages cannot
 * hand its setter an arbitrary string.
 */
function Choice<Value extends string>({ name, value, options, onChange }: ChoiceProps<Value>) {
  return (
    <Select value={value} onValueChange={onChange}>
      <SelectTrigger aria-label={name}>
        <SelectValue />
      </SelectTrigger>
      <SelectContent aria-label={name}>
        {options.map((option) => (
          <SelectItem key={option.value} value={option.value}>
            {option.label}
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  )
}

export function FirstPage() {
  const t = useI18n()
  // Choosing a language goes through chooseInterfaceLanguage, not through a setter of this store.
  // The store is merely read for the current value.
  const language = useConfigStore((store) => store.language)
  const { theme } = useThemeDataSelector()
  const { setTheme } = useThemeActionsSelector()
  const { inputDevices, inputDevice } = useDevicesDataSelector()
  const { setAudioDevice } = useDevicesActionsSelector()
  // The entry that follows the system is the app's own and gets a translated label. A real device
  // keeps the label it came with. The value is untouched in both cases, as the selection is
  // matched by it.
  const microphones = inputDevices.map(({ value, label, isFollowSystem }) => ({
    value,
    label: isFollowSystem ? t(I18nKey.options.microphone.followSystem) : label,
  }))

  return (
    <main className="flex h-screen flex-col items-center">
      <div data-dragable className="h-8 w-full" />
      <div className="my-auto flex w-72 flex-col gap-3">
        <h1 className="text-center font-semibold text-2xl">{t(I18nKey.app.title)}</h1>
        <p className="mb-3 text-center text-muted-foreground">{t(I18nKey.home.mainCards.files.desc)}</p>
        <QmSegmentedControl
          fullwidth
          data={THEMES.map((value) => ({ value, label: t(I18nKey.options.theme[value]) }))}
          value={theme}
          onChange={setTheme}
        />
        <Choice
          name={t(I18nKey.options.language)}
          value={language}
          options={LANGUAGES}
          onChange={chooseInterfaceLanguage}
        />
        <Choice
          name={t(I18nKey.options.microphone.label)}
          value={inputDevice}
          options={microphones}
          onChange={setAudioDevice}
        />
      </div>
    </main>
  )
}
