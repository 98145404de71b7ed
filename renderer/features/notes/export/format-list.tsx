/*
 * Shows the export formats as a group of radio buttons in a scrolling box and reports the chosen
 * one to the parent, which holds the value. `CaptionOptions` gives the rows and their order, and
 * `formatDescriptorMap` gives their texts as i18n keys that `FormatRow` translates. A disabled PDF
 * row is added by hand at the end.
 */
import { RadioGroup, RadioGroupItem } from '@renderer/components/choice/radio-group'
import { Badge } from '@renderer/components/display/badge'
import { ScrollArea } from '@renderer/components/scroll/scroll-area'
import { useI18n } from '@renderer/components/text/use-i18n'
import { CaptionFormat, CaptionOptions } from '@shared/export/formats'
import { I18nKey } from '@shared/i18n/keys'
import { useId } from 'react'

interface FormatDescriptor {
  label: string
  description: string
  badge?: string
}

const { formats, recommended, comingSoon, selectExportFormat } = I18nKey.transcription.caption

/**
 * The `Record` type demands an entry for each member of `CaptionFormat`, so a new format without
 * texts here fails to compile. Leaving it out of `CaptionOptions` is not caught by this map.
 */
const formatDescriptorMap: Record<CaptionFormat, FormatDescriptor> = {
  [CaptionFormat.Markdown]: { ...formats.markdown, badge: recommended },
  [CaptionFormat.Text]: formats.text,
  [CaptionFormat.Srt]: formats.srt,
  [CaptionFormat.Vtt]: formats.vtt,
  [CaptionFormat.Sub]: formats.sub,
  [CaptionFormat.Ass]: formats.ass,
  [CaptionFormat.Ssa]: formats.ssa,
  [CaptionFormat.Lrc]: formats.lrc,
  [CaptionFormat.Sbv]: formats.sbv,
  [CaptionFormat.Smi]: formats.smi,
  [CaptionFormat.JSON]: formats.json,
}

/**
 * The label wraps the radio, so a click anywhere on the row chooses it. `aria-labelledby` takes
 * precedence over that wrapping label: the radio's name is the format's label alone and the
 * description is read separately. The badge lies outside both ids and belongs to neither.
 */
function FormatRow({ value, disabled, ...texts }: FormatDescriptor & { value: string; disabled?: boolean }) {
  const t = useI18n()
  const id = useId()
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the radio inside brings its input
    <label
      aria-disabled={disabled}
      className="qm-motion-highlight group relative flex gap-3 rounded-lg px-3 py-2 hover:bg-accent has-data-checked:bg-primary/10 aria-disabled:pointer-events-none aria-disabled:opacity-60"
    >
      <RadioGroupItem
        value={value}
        disabled={disabled}
        aria-labelledby={`${id}-label`}
        aria-describedby={`${id}-description`}
        className="mt-0.5"
      />
      <span className="min-w-0">
        <span className="flex items-center gap-2 text-sm">
          <span id={`${id}-label`} className="font-medium group-has-data-checked:font-semibold">
            {t(texts.label)}
          </span>
          {texts.badge && (
            <Badge size="xs" variant={disabled ? 'secondary' : 'green'}>
              {t(texts.badge)}
            </Badge>
          )}
        </span>
        <span id={`${id}-description`} className="block text-muted-foreground text-xs">
          {t(texts.description)}
        </span>
      </span>
    </label>
  )
}

/**
 * The radio group reports a plain string. The cast to `CaptionFormat` holds because the one row
 * with another value, `Pdf`, is disabled.
 */
export function FormatList({ value, onChange }: { value: CaptionFormat; onChange: (format: CaptionFormat) => void }) {
  const t = useI18n()
  const headingId = useId()
  // The box takes the window's height less 21rem, but at least 10rem. With 16px to the rem, a
  // window 800px high gives 464px, and one of 400px gives 160px instead of 64px.
  return (
    <div className="space-y-2">
      <h3 id={headingId} className="font-medium text-sm">
        {t(selectExportFormat)}
      </h3>
      <ScrollArea
        type="auto"
        className="max-h-[max(10rem,100vh-21rem)] rounded-xl border"
        viewportProps={{ tabIndex: -1 }}
      >
        <RadioGroup
          aria-labelledby={headingId}
          value={value}
          onValueChange={(format) => onChange(format as CaptionFormat)}
          className="grid gap-0.5 p-1.5 xs:grid-cols-2"
        >
          {CaptionOptions.map((format) => (
            <FormatRow key={format} value={format} {...formatDescriptorMap[format]} />
          ))}
          <FormatRow disabled value="Pdf" {...formats.pdf} badge={comingSoon} />
        </RadioGroup>
      </ScrollArea>
    </div>
  )
}
