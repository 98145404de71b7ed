/*
 * Renders shelves of buttons, fields and choice controls for the gallery page, some of them
 * disabled, loading or in error. The constants supply variants, sizes and option lists, which the
 * shelves map over or pass on. Fields and Choices keep state for their controlled components,
 * whose new value must come back through a setter to show; the others start from a default or hold
 * a fixed value.
 */
import { ButtonGroup } from '@renderer/components/button/button-group'
import { type ButtonSize, type ButtonVariant, buttonVariants } from '@renderer/components/button/button-variants'
import { QmButton } from '@renderer/components/button/qm-button'
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { StatusButton } from '@renderer/components/button/status-button'
import { Checkbox } from '@renderer/components/choice/checkbox'
import { QmSegmentedControl } from '@renderer/components/choice/qm-segmented-control'
import { QmRange, QmSlider } from '@renderer/components/choice/qm-slider'
import { RadioGroup, RadioGroupItem } from '@renderer/components/choice/radio-group'
import { QmSwitch } from '@renderer/components/choice/switch'
import { Badge } from '@renderer/components/display/badge'
import { QmNumberInput } from '@renderer/components/input/number-input'
import { QmFile } from '@renderer/components/input/qm-file'
import { QmInput } from '@renderer/components/input/qm-input'
import { QmTextInput } from '@renderer/components/input/qm-text-input'
import { QmTagInput } from '@renderer/components/input/tags-input'
import { QmTextarea } from '@renderer/components/input/textarea'
import type { ComboboxData } from '@renderer/components/picker/combobox-data'
import { QmAutoComplete } from '@renderer/components/picker/qm-auto-complete'
import { QmSelect } from '@renderer/components/picker/qm-select'
import { Copy, Cpu, Monitor, Moon, Pencil, Search, Sun, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { Row, Shelf } from './shelf'

/**
 * Kept out of the row of labelled buttons. carefulIcon is shown further down instead, on an icon
 * button with a tooltip.
 */
const ICON_ONLY = ['transparent', 'carefulIcon']
/**
 * The names come from the style definition, so a variant added there appears in the gallery
 * without a change here. Object.keys returns string[], hence the cast.
 */
const VARIANTS = Object.keys(buttonVariants.variants.variant).filter(
  (name) => !ICON_ONLY.includes(name),
) as ButtonVariant[]
/**
 * Written out by hand, so a new size shows up only once it is added here.
 */
const SIZES: ButtonSize[] = ['lg', 'md', 'sm', 'xs', 'pill', 'badge']

/**
 * Mixes options with an icon, a description or a badge, plain ones, a disabled one and a group
 * without items. The selects in Choices refer to base and medium by value, so rename them in both
 * places.
 */
const MODELS: ComboboxData = [
  {
    group: 'Fast',
    items: [
      { value: 'tiny', label: 'Tiny', icon: Cpu, description: 'sample.help' },
      {
        value: 'base',
        label: 'Base',
        icon: Cpu,
        trailing: {
          content: (
            <Badge variant="green" size="xs">
              New
            </Badge>
          ),
        },
      },
    ],
  },
  {
    group: 'Exact',
    items: [
      { value: 'medium', label: 'Medium', disabled: true },
      { value: 'large', label: 'Large' },
    ],
  },
  { group: 'Your own', items: [] },
]

const languageNames = new Intl.DisplayNames('en', { type: 'language' })
/**
 * Each code becomes an option named in English: fi gives the value fi with the label Finnish. The
 * assertion is for the type of of(), which allows undefined.
 */
const LANGUAGES = 'zh nl en fi fr de el hi it ja ko pl ru es sv'
  .split(' ')
  .map((value) => ({ value, label: languageNames.of(value)! }))

/**
 * One of these values has to match the initial theme state in Choices. Picking another moves only
 * that control; the look of the page is set from the query in main.tsx.
 */
const THEMES = [
  { value: 'light', label: 'options.theme.light', icon: Sun },
  { value: 'dark', label: 'options.theme.dark', icon: Moon },
  { value: 'auto', label: 'options.theme.auto', icon: Monitor },
]

/**
 * The first two rows vary one property at a time: each variant at size sm, then each size as
 * outline. The copy button's handler returns a promise that resolves after 200 ms, so StatusButton
 * has an asynchronous action to follow.
 */
export function Buttons() {
  return (
    <Shelf name="Buttons">
      <Row>
        {VARIANTS.map((variant) => (
          <QmButton key={variant} size="sm" variant={variant} label={variant} />
        ))}
      </Row>
      <Row>
        {SIZES.map((size) => (
          <QmButton key={size} size={size} variant="outline" label={size} />
        ))}
      </Row>
      <Row>
        <QmButton size="sm" loading label="common.processing" />
        <QmButton size="sm" disabled label="common.save" />
        <QmTooltipButton size="icon" variant="ghost" tooltip="common.edit" leftSection={<Pencil size={16} />} />
        <QmTooltipButton size="icon" variant="carefulIcon" tooltip="common.delete" leftSection={<Trash2 size={16} />} />
        <StatusButton
          size="icon"
          variant="ghost"
          tooltip="common.copy"
          leftSection={<Copy size={16} />}
          onClick={() => new Promise((resolve) => setTimeout(resolve, 200))}
        />
        <ButtonGroup>
          <QmButton size="sm" variant="outline" label="common.back" />
          <QmButton size="sm" variant="outline" label="common.pause" />
          <QmButton size="sm" variant="outline" label="common.next" />
        </ButtonGroup>
      </Row>
    </Shelf>
  )
}

export function Fields() {
  // A bare number of seconds, since the unit is added by the suffix. The starting 300 lies within
  // the input's bounds of 5 and 3600.
  const [seconds, setSeconds] = useState(300)
  const [folder, setFolder] = useState('/home/user/.local/share/quillmere/models')
  return (
    <Shelf name="Fields">
      <QmTextInput placeholder="common.search" startIcon={<Search size={14} />} />
      <QmInput label="sample.title" required defaultValue="Team meeting" tooltip="sample.help" />
      <QmInput label="common.type" error="validate.required" />
      <QmInput label="common.status" disabled defaultValue="Finished" />
      <QmNumberInput
        label="common.duration"
        suffix=" s"
        min={5}
        max={3600}
        value={seconds}
        onValueChange={setSeconds}
      />
      <QmTagInput label="sample.words" isMultiline defaultValue={['Quillmere', 'Oslo']} />
      <QmTextarea label="sample.prompt" desc="sample.help" placeholder="sample.prompt" />
      <QmFile label="sample.folder" isMultiline directory value={folder} onChange={setFolder} />
    </Shelf>
  )
}

/**
 * The second select is pinned to medium, which MODELS disables, so it holds a value that is not on
 * offer. The third gets its options from a promise that is rejected at once, which exercises a
 * failed load.
 */
export function Choices() {
  const [theme, setTheme] = useState('light')
  // Drives two switches in opposite positions. Only the first has a handler, so flipping it also
  // turns the second the other way.
  const [isOn, setIsOn] = useState(true)
  return (
    <Shelf name="Choices">
      <QmSelect label="sample.model" data={MODELS} defaultValue="base" />
      <QmSelect label="common.default" data={MODELS} value="medium" />
      <QmSelect label="common.other" isMultiline dataBy={() => Promise.reject({})} />
      <QmAutoComplete label="sample.language" data={LANGUAGES} defaultValue="en" />
      <QmSegmentedControl data={THEMES} value={theme} onChange={setTheme} />
      <QmSegmentedControl
        label="common.type"
        size="xs"
        fullwidth={false}
        disabled
        data={['common.audio', 'common.video']}
        value="common.audio"
      />
      <QmSwitch label="sample.speakers" desc="sample.help" tag="Beta" value={isOn} onChange={setIsOn} />
      <QmSwitch label="common.enable" value={!isOn} />
      <QmSwitch label="common.background" disabled value />
      <QmSlider label="sample.threshold" showTooltip min={0} max={1} step={0.05} defaultValue={0.5} />
      <QmRange label="sample.length" showTooltip defaultValue={[20, 60]} />
      <Row>
        <Checkbox aria-label="Ticked" defaultChecked />
        <Checkbox aria-label="Empty" />
        <Checkbox aria-label="Partly" indeterminate />
        <Checkbox aria-label="Locked" disabled />
        <RadioGroup aria-label="Format" defaultValue="mp3" className="ml-4 flex gap-2">
          <RadioGroupItem aria-label="MP3" value="mp3" />
          <RadioGroupItem aria-label="WAV" value="wav" />
          <RadioGroupItem aria-label="FLAC" value="flac" disabled />
        </RadioGroup>
      </Row>
    </Shelf>
  )
}
