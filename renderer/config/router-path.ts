/** The pages of the main window. */
export const ROUTER_PATH = {
  Home: '/',
  Media: '/media',
  AiChat: '/ai',
  Watch: '/watch',
  LinkTranscription: '/link-transcription',
} as const
