export const transcription = {
  player: {
    restart: 'Restart',
    rewind: 'Rewind',
    fastForward: 'Fast forward',
    seek: 'Seek',
    volume: 'Volume',
    mute: 'Mute',
    unmute: 'Unmute',
    enableCaptions: 'Show captions',
    disableCaptions: 'Hide captions',
    enterFullscreen: 'Enter full screen',
    exitFullscreen: 'Leave full screen',
    captions: 'Captions',
    pictureInPicture: 'Picture in picture',
    normal: 'Normal',
    disabled: 'Off',
    enabled: 'On',
  },
  progress: {
    relaxedLanguageFallbackRetrying:
      'Nothing was heard in the chosen language. Trying line {{line}} again in any language…',
    modelInitializing: 'Preparing the model. The first run on this computer may take a while…',
  },
  settings: {
    speed: 'Speed',
  },
  title: 'Transcription',
}
