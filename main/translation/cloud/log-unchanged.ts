import { OBS_LOGGER } from '@main/core/logger'

const PREVIEW_LENGTH = 80

interface Languages {
  sourceLang?: string
  targetLang: string
  detectedLanguage?: string
  responseTo?: string
}

export function logUnchanged(text: string, { targetLang, ...languages }: Languages): void {
  OBS_LOGGER.warn({
    event: 'translation.microsoft.same-as-input',
    message: 'A text came back as it was sent',
    context: { hasExplicitSourceLang: Boolean(languages.sourceLang), targetLang },
    extra: { ...languages, textLength: text.length, textPreview: text.slice(0, PREVIEW_LENGTH) },
  })
}
