import { useWhisperLangOptions } from '@renderer/features/transcribe/options/language-options'

/** Names a spoken language in the language of the interface. An unknown code stands for itself. */
export function useLanguageLabel(): (code: string) => string {
  const { langLabelMap } = useWhisperLangOptions()
  return (code) => langLabelMap[code] ?? code
}

/** A run that was told to find the language by itself contradicts nothing. */
export function isLanguageMismatch(runLanguage: string | undefined, detected: string): boolean {
  return Boolean(runLanguage) && runLanguage !== 'auto' && runLanguage !== detected
}
