/** The three sources of live sound: the microphone, one application, and the whole system. */
export type LiveScope = 'microphone' | 'app' | 'global'
