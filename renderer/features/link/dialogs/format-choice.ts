/*
 * Sorts the formats of a link, divides them into the two tabs, pairs silent video with sound and
 * names the result for display. The steps build on each other: the tabs are sorted first, their
 * audio list supplies the partner for a video, and the sound check and the display name then look
 * at that partner. The input arrays and formats are left unchanged.
 */
import type { Translate } from '@renderer/components/text/use-i18n'
import { languageNamesIn } from '@renderer/services/i18n/language-names'
import { I18nKey } from '@shared/i18n/keys'
import type { LinkMediaFormat } from '@shared/link/task'
import i18next from 'i18next'

/**
 * The order here is the order of the tabs on screen, and the type is derived from it.
 */
export const MEDIA_TABS = ['video', 'audio'] as const
export type MediaTab = (typeof MEDIA_TABS)[number]

const { quality } = I18nKey.linkTranscription

type Rank = 'height' | 'tbr' | 'filesize'

/** The best first. Equal ones keep their order. */
export function sortFormats(
  formats: LinkMediaFormat[] = [],
  ranks: Rank[] = ['height', 'tbr', 'filesize'],
): LinkMediaFormat[] {
  return formats.toSorted((a, b) => {
    // The first rank in which the two differ decides; a missing value counts as 0 and so sorts
    // last. With equal heights of 1080 and a tbr of 2500 against 4000, tbr decides and the result
    // 1500 puts the second one first.
    const rank = ranks.find((key) => (a[key] ?? 0) !== (b[key] ?? 0))
    return rank ? (b[rank] ?? 0) - (a[rank] ?? 0) : 0
  })
}

/**
 * A format with both picture and sound belongs to video only, and one with neither is in no tab.
 */
export function formatsOfTabs(formats: LinkMediaFormat[] = []): Record<MediaTab, LinkMediaFormat[]> {
  const sorted = sortFormats(formats)
  return {
    video: sorted.filter(({ hasVideo }) => hasVideo),
    audio: sorted.filter(({ hasAudio, hasVideo }) => hasAudio && !hasVideo),
  }
}

/**
 * Height says nothing about sound, so it is left out of the ranks. An empty list gives undefined.
 */
export function pickBestAudioFormat(audioFormats: LinkMediaFormat[]): LinkMediaFormat | undefined {
  return sortFormats(audioFormats, ['tbr', 'filesize'])[0]
}

/** A picture without sound takes the best sound along. */
export function chooseFormat(format: LinkMediaFormat, audioFormats: LinkMediaFormat[]): LinkMediaFormat {
  const best = audioFormats.length > 0 && pickBestAudioFormat(audioFormats)
  return format.hasVideo && !format.hasAudio && best ? { ...format, selectedAudioFormat: best } : { ...format }
}

export const hasSound = ({ hasAudio, hasVideo, selectedAudioFormat }: LinkMediaFormat): boolean =>
  hasAudio || !hasVideo || selectedAudioFormat !== undefined

/** In the language of the interface. Sites also give what is no code; the stored name is then all there is. */
function soundLanguageOf({ audioLanguage, audioLanguageName }: LinkMediaFormat): string | undefined {
  // Without a code the stored name is not used either, and the display name then mentions no
  // language.
  if (!audioLanguage) return undefined
  try {
    return languageNamesIn(i18next.language)(audioLanguage) ?? audioLanguageName
  } catch {
    return audioLanguageName
  }
}

export function buildDisplayName(format: LinkMediaFormat, t: Translate): string {
  // A silent video that chooseFormat has paired is named as video with audio, since that is what
  // will be downloaded. A height of 1080 gives '1080p'; a missing or zero height falls back to the
  // general word for video.
  if (format.hasVideo) {
    const picture = format.height ? `${format.height}p` : t(quality.video)
    return `${picture} · ${t(hasSound(format) ? quality.videoWithAudio : quality.videoOnly)}`
  }
  const language = soundLanguageOf(format)
  return language ? `${t(quality.audioOnly)} · ${language}` : t(quality.audioOnly)
}

export const formatBitrate = (tbr: number): string => `${Math.round(tbr)} kbps`
