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
  settings: {
    speed: 'Speed',
  },
}
