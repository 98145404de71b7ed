import { LOG, OBS_LOGGER } from '@renderer/services/log'
import { getPlyrErrorHandlingResult } from '@renderer/services/playback/player-error'
import type { PlayerOptions } from '@renderer/services/playback/player-options'
import { tryGetErrorMessage } from '@shared/log/errors'
import { toPageAddress } from '@shared/page-address'
import { createMediaElement, type PlayerSource, type PlayerTrack } from './media-element'
import { Plyr, type PlyrEventMap } from './plyr'

/** What the browser has no decoder for: the whole file, or one half of a film whose other half plays. */
export type Unplayable = 'file' | 'sound' | 'picture'

export interface PlayerCallbacks {
  /** True when the player became ready, false when its source changed. */
  onReadyStateChange?(ready: boolean): void
  /** A play attempt failed. */
  onPlaybackError?(message: string): void
  /** May come more than once. */
  onUnplayable?(what: Unplayable): void
  onPlay?(isPlaying: boolean): void
  /** Seconds, while playing or seeking; 0 at the end. */
  onTimeUpdate?(time: number): void
  /** 0 while muted. */
  onVolume?(volume: number): void
}

/** The component's values of the moment, so that no event acts on stale ones. They outlive a session. */
export interface LatestValues {
  callbacks: PlayerCallbacks
  isReady: boolean
  isPageActive: boolean
  volume: number
  progress: number
  language?: string
}

/** `MEDIA_ERR_DECODE` and `MEDIA_ERR_SRC_NOT_SUPPORTED`. */
const UNREADABLE_FILE_CODES = [3, 4]

/** A file that fails this early cannot be played at all. */
const BEGINNING_S = 1

/** What "Unmute" goes back to, from player to player: a muted one reports 0 to its owner. */
let audibleVolume = 0.5

const log = (event: string, message?: string, context?: Record<string, unknown>) =>
  OBS_LOGGER.debug({ event, message, context })

/**
 * One instance of the player library over one source. The library moves and replaces elements as it likes, so the
 * session makes its own inside `parent` and React never sees them.
 */
export class PlayerSession {
  readonly plyr: Plyr
  private readonly media: HTMLMediaElement
  private readonly handlers = this.createHandlers()
  private hasData = false

  constructor(
    private readonly parent: HTMLElement,
    private readonly source: PlayerSource,
    options: PlayerOptions,
    private readonly latest: LatestValues,
  ) {
    this.media = parent.appendChild(createMediaElement(source))
    const iconUrl = options.iconUrl && toPageAddress(options.iconUrl)
    const volume = latest.volume || audibleVolume
    this.plyr = new Plyr(this.media, { ...options, ...(iconUrl && { iconUrl }), volume, muted: latest.volume === 0 })
    // A click on the picture takes the focus, for the library hears keys only from inside.
    if (this.plyr.elements.container) this.plyr.elements.container.tabIndex = -1
    for (const [event, handler] of this.handlers) this.plyr.on(event, handler)
  }

  /** Answers whether playback started; never throws. */
  async play(): Promise<boolean> {
    try {
      await this.plyr.play()
      return true
    } catch (thrown) {
      const error = tryGetErrorMessage(thrown)
      OBS_LOGGER.debug({ event: 'player.play.error', message: 'Player play threw synchronously', extra: { error } })
      this.latest.callbacks.onPlaybackError?.(error)
      return false
    }
  }

  /** Straight to the element, which keeps a position given before the length is known; the library would drop it. */
  seek(time: number): void {
    if (Number.isFinite(time) && time !== this.media.currentTime) this.media.currentTime = Math.max(0, time)
  }

  setVolume(volume: number): void {
    // As a volume, 0 would leave nothing to unmute to.
    if (volume > 0) this.plyr.volume = volume
    else if (!this.plyr.muted) this.plyr.muted = true
  }

  /** A track whose address changes drops its cues and fetches them again. */
  setTrackAddresses(tracks: PlayerTrack[] = []): void {
    const elements = this.media.querySelectorAll('track')
    for (const [index, { src }] of tracks.entries()) {
      const address = toPageAddress(src)
      if (elements[index]?.getAttribute('src') !== address) elements[index]?.setAttribute('src', address)
    }
  }

  /** Does nothing without a language or without tracks. */
  applyCaptionLanguage(event: string, message: string): void {
    const { language } = this.latest
    if (!language || !this.source.tracks?.length) return
    log(event, message, { language })
    this.plyr.language = language
  }

  destroy(): void {
    if (!this.media.paused) this.latest.callbacks.onPlay?.(false)
    for (const [event, handler] of this.handlers) this.plyr.off(event, handler)
    this.plyr.destroy()
    // The library leaves a copy of the element behind, which would fetch the file again.
    for (const copy of this.parent.querySelectorAll<HTMLMediaElement>('audio, video')) {
      copy.replaceChildren()
      copy.load()
    }
    this.parent.replaceChildren()
  }

  private createHandlers() {
    const handlers: Partial<Record<keyof PlyrEventMap, (event: Event) => void>> = {
      ready: () => this.handleReady(),
      loadeddata: () => this.handleFirstData(),
      canplay: () => this.handleFirstData(),
      play: () => {
        log('plyr.play')
        this.applyCaptionLanguage('player.caption.apply', 'Applying caption language on play')
        this.latest.callbacks.onPlay?.(true)
      },
      pause: () => {
        log('plyr.pause')
        this.latest.callbacks.onPlay?.(false)
      },
      timeupdate: () => {
        if (!this.plyr.paused || this.plyr.seeking) this.reportTime(this.plyr.currentTime)
        if (playsWithoutSound(this.media)) this.latest.callbacks.onUnplayable?.('sound')
      },
      // The browser sends no time update during a seek, only after it, when a paused player's report is dropped.
      seeking: () => this.reportTime(this.plyr.currentTime),
      volumechange: () => {
        log('plyr.volume.change')
        const volume = this.plyr.muted ? 0 : this.plyr.volume
        if (volume > 0) audibleVolume = volume
        this.latest.callbacks.onVolume?.(volume)
      },
      ended: () => {
        log('plyr.ended')
        log('player.play.end', 'Playback ended; resetting progress')
        this.latest.callbacks.onPlay?.(false)
        this.reportTime(0)
      },
      enterfullscreen: () => log('plyr.fullscreen.enter'),
      exitfullscreen: () => log('plyr.fullscreen.exit'),
      languagechange: () => log('plyr.language.change'),
      error: (event) => {
        logPlayerError(event)
        if (this.hasData && this.media.currentTime > BEGINNING_S) this.startOver()
        else if (UNREADABLE_FILE_CODES.includes(this.media.error?.code ?? 0))
          this.latest.callbacks.onUnplayable?.('file')
      },
    }
    return Object.entries(handlers) as [keyof PlyrEventMap, (event: Event) => void][]
  }

  private handleReady(): void {
    log('plyr.ready')
    const { volume, isPageActive, language } = this.latest
    this.plyr.speed = 1
    this.setVolume(volume)
    if (!isPageActive) this.plyr.pause()
    const tracks = this.source.type === 'audio' ? [] : (this.source.tracks ?? [])
    const track = tracks.find(({ srcLang }) => srcLang === language) ?? tracks.find((one) => one.default) ?? tracks[0]
    if (track) this.plyr.currentTrack = tracks.indexOf(track)
    this.syncProgress()
  }

  private handleFirstData(): void {
    if (this.hasData) return
    this.hasData = true
    log('plyr.loadeddata')
    if (this.media instanceof HTMLVideoElement && !this.media.videoWidth)
      this.latest.callbacks.onUnplayable?.('picture')
    log('player.progress.sync', 'Syncing player progress on canplay')
    if (this.latest.isReady) this.latest.callbacks.onReadyStateChange?.(true)
    else this.syncProgress()
  }

  /** Where a file is damaged or cut off, the browser gives up on it. Loaded anew, it plays from any other place. */
  private startOver(): void {
    this.hasData = false
    this.media.load()
    this.latest.callbacks.onPlay?.(false)
    this.reportTime(0)
  }

  private syncProgress(): void {
    this.latest.isReady = true
    this.latest.callbacks.onReadyStateChange?.(true)
    this.seek(this.latest.progress)
  }

  private reportTime(time: number): void {
    this.latest.progress = time
    this.latest.callbacks.onTimeUpdate?.(time)
  }
}

/** Chromium drops a sound track that it cannot decode and reports no error. Its count of decoded bytes lags a little. */
function playsWithoutSound(media: HTMLMediaElement & { webkitAudioDecodedByteCount?: number }): boolean {
  const { played } = media
  return media.webkitAudioDecodedByteCount === 0 && played.length > 0 && played.end(0) - played.start(0) > 1
}

function logPlayerError(event: Event): void {
  const result = getPlyrErrorHandlingResult(event)
  if (result.kind === 'media-error') {
    const context = { code: result.code, name: result.name }
    OBS_LOGGER.error({ event: 'plyr.error.media', context })
    LOG.error('[Plyr] media error', context)
  } else if (result.reason === 'aborted') {
    log('plyr.error.aborted', 'Plyr media aborted (likely source switch)')
  } else {
    log('plyr.error.unknown', 'Plyr error event without media error', { eventType: result.eventType })
  }
}
