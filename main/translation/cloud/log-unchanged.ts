import { OBS_LOGGER } from '@main/core/logger'

interface Languages {
  sourceLang?: string
  targetLang: string
  detectedLanguage?: string
  responseTo?: string
}

/** The words themselves are the user's, and never reach the log. */
export function logUnchanged(text: string, { targetLang, ...languages }: Languages): void {
  OBS_LOGGER.warn({
    event: 'translation.microsoft.same-as-input',
    message: 'A text came back as it was sent',
    context: { hasExplicitSourceLang: Boolean(languages.sourceLang), targetLang },
    extra: { ...languages, textLength: text.length },
  })
}
