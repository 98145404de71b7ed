import { Switch } from '@renderer/components/choice/switch'
import { useI18n } from '@renderer/components/text/use-i18n'

interface FooterSwitchProps {
  label: string
  checked: boolean
  onChange: (isOn: boolean) => void
}

/** Stands at the left of a dialog's buttons. */
export function FooterSwitch({ label, checked, onChange }: FooterSwitchProps) {
  const t = useI18n()
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the switch inside brings its input
    <label className="mr-auto flex items-center gap-2 text-sm">
      <Switch checked={checked} onCheckedChange={(isOn) => onChange(isOn)} />
      {t(label)}
    </label>
  )
}
