import { I18nKey } from '@shared/i18n/keys'

const { player } = I18nKey.transcription

const LABEL_KEYS = {
  restart: player.restart,
  rewind: player.rewind,
  play: I18nKey.global.actions.play,
  pause: I18nKey.global.actions.pause,
  fastForward: player.fastForward,
  seek: player.seek,
  currentTime: player.currentTime,
  duration: I18nKey.common.duration,
  volume: player.volume,
  mute: player.mute,
  unmute: player.unmute,
  enableCaptions: player.enableCaptions,
  disableCaptions: player.disableCaptions,
  enterFullscreen: player.enterFullscreen,
  exitFullscreen: player.exitFullscreen,
  captions: player.captions,
  settings: I18nKey.common.configureSettings,
  pip: player.pictureInPicture,
  menuBack: I18nKey.common.back,
  speed: I18nKey.transcription.settings.speed,
  normal: player.normal,
  disabled: player.disabled,
  enabled: player.enabled,
}

/** The labels of the player's controls, under the names that its library uses. */
export function playerLabels(translate: (key: string) => string): Record<string, string> {
  const labels = Object.entries(LABEL_KEYS).map(([label, key]) => [label, translate(key)])
  // What a screen reader says of the seek bar; the library's own wording is English.
  return { ...Object.fromEntries(labels), seekLabel: '{currentTime} / {duration}' }
}
