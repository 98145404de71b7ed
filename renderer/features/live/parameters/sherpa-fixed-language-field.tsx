/*
 * Shows the single language of a model as a box that cannot be changed.
 */
import { useI18n } from '@renderer/components/text/use-i18n'
import { useWhisperLangOptions } from '@renderer/features/transcribe/options/language-options'
import { I18nKey } from '@shared/i18n/keys'
import { isSherpaOnnxModel, SherpaOnnxModelToLanguage } from '@shared/models/streaming-models'
import { Ear } from 'lucide-react'

/** In place of the language's list, for a model that knows only one. */
export function SherpaFixedLanguageField({ model }: { model?: string }) {
  const t = useI18n()
  const { langLabelMap } = useWhisperLangOptions()
  // An unset model, or one outside the known streaming models, has no language here and shows a
  // dash.
  const language = isSherpaOnnxModel(model) ? SherpaOnnxModelToLanguage[model] : undefined
  // The visible text is the language alone; its label is there for screen readers.
  return (
    <div className="flex h-8 min-w-0 items-center gap-2 rounded-md border border-input bg-muted px-2.5 text-muted-foreground text-xs">
      <Ear size={14} className="shrink-0" />
      <span className="sr-only">{t(I18nKey.params.language)}</span>
      <span className="truncate">{language ? langLabelMap[language] : '—'}</span>
    </div>
  )
}
