import { CUSTOM_IMAGE_FILES } from '@renderer/config/resources'
import type { Options } from 'plyr'

export type PlayerOptions = Options

const COMMON: PlayerOptions = {
  autoplay: false,
  muted: false,
  // Left unset, these two would be fetched from the library's own server.
  blankVideo: '',
  iconUrl: CUSTOM_IMAGE_FILES.plyrIcon,
  keyboard: { focused: true, global: false },
  tooltips: { controls: true, seek: true },
  storage: { enabled: false, key: 'plyr' },
  invertTime: false,
  settings: ['speed'],
}

const TIME_AND_VOLUME = ['progress', 'current-time', 'duration', 'mute', 'volume']

const AUDIO: PlayerOptions = { ...COMMON, controls: ['play', ...TIME_AND_VOLUME, 'settings'] }

const VIDEO: PlayerOptions = {
  ...COMMON,
  fullscreen: { enabled: true, fallback: true, iosNative: false },
  captions: { active: true, language: 'auto', update: true },
  controls: ['rewind', 'play', 'fast-forward', ...TIME_AND_VOLUME, 'captions', 'fullscreen', 'settings'],
}

/** Always the same object for a media type, because new settings make the player rebuild itself. */
export const buildQmPlayerOptions = (mediaType?: string): PlayerOptions => (mediaType === 'audio' ? AUDIO : VIDEO)
