import { toPageAddress } from '@shared/page-address'

export interface PlayerTrack {
  kind: 'captions' | 'subtitles'
  label: string
  srcLang: string
  src: string
  default?: boolean
}

/** Addresses are given as the builders make them; they are mapped here, just before an element gets them. */
export interface PlayerSource {
  type: 'audio' | 'video'
  sources: { src: string; type?: string }[]
  tracks?: PlayerTrack[]
  poster?: string
}

export function createMediaElement({ type, sources, tracks = [], poster }: PlayerSource): HTMLMediaElement {
  const media = document.createElement(type === 'audio' ? 'audio' : 'video')
  media.preload = 'metadata'
  if (poster && type !== 'audio') media.setAttribute('poster', toPageAddress(poster))

  const entries = sources.map(({ src, type = '' }) =>
    Object.assign(document.createElement('source'), { src: toPageAddress(src), type }),
  )
  // An element whose entries have all failed waits in silence, and so does a call to play it. Given the address
  // itself, it either plays the file after all, whatever its type was said to be, or reports a real error.
  const lastEntry = entries.at(-1)
  lastEntry?.addEventListener('error', () => lastEntry.isConnected && media.setAttribute('src', lastEntry.src), {
    once: true,
  })

  const trackElements = tracks.map(({ srcLang, src, ...track }) =>
    Object.assign(document.createElement('track'), track, { srclang: srcLang, src: toPageAddress(src) }),
  )
  media.append(...entries, ...trackElements)
  return media
}
