import { type PlaybackMediaId, toPlaybackMediaKey, usePlayStore } from '@renderer/store/play.store'
import { tryGetErrorMessage } from '@shared/log/errors'
import { clampVolume } from './volume'

/** A player, as the controller sees it. Times are seconds. */
export interface PlaybackHost {
  isReady(): boolean
  isPlaying?(): boolean
  /** Fails when the player did not start. */
  play(): Promise<void>
  pause(): void
  seek(time: number): void
  setVolume(volume: number): void
}

/** How a player reports back. Everything is ignored once another player has registered. */
export interface PlaybackRegistration {
  notifyReady(): Promise<void>
  notifyReadyState(ready: boolean): Promise<void>
  notifyPlayState(isPlaying: boolean): void
  notifyTimeUpdate(time: number): void
  notifyVolume(volume: number): void
  notifyError(message: string): void
  unregister(): void
}

export type PlayResult = 'queued' | 'played' | 'failed'
export type PauseResult = 'paused' | 'blocked'
export interface SeekOptions {
  origin?: 'user'
}

/** One registration. The record itself is its token: it is active while `activeHost` is this very object. */
interface ActiveHost {
  mediaId: PlaybackMediaId
  host: PlaybackHost
  ready: boolean
  inFlightPlay?: Promise<PlayResult>
}

/** For this long after a seek, a late report of an earlier position must not pull the transcript highlight back. */
const SEEK_GUARD_MS = 300

const store = () => usePlayStore.getState().actions
const storedPosition = (mediaId: PlaybackMediaId) =>
  usePlayStore.getState().playingProgress[toPlaybackMediaKey(mediaId)] ?? 0

/**
 * Stands between the controls of a window and its one active player. Every command names its media: it reaches the
 * player only when that player has this media, and is remembered otherwise.
 */
export class PlaybackControllerService {
  private activeHost?: ActiveHost
  private pendingPlayMediaId?: PlaybackMediaId
  private lastSeek?: { target: number; at: number }

  /** The last registration wins; the replaced player is not told. */
  registerHost(mediaId: PlaybackMediaId, host: PlaybackHost): PlaybackRegistration {
    const record: ActiveHost = { mediaId, host, ready: host.isReady() }
    this.activate(record)
    if (record.ready) void this.reportReadiness(record, true)

    const whileActive =
      <Args extends unknown[], Result>(notify: (...args: Args) => Result) =>
      (...args: Args) =>
        this.activeHost === record ? notify(...args) : undefined
    const notifyReadyState = async (ready: boolean) => {
      if (this.activeHost !== record) return
      if (!ready) this.expectSuccessor(mediaId)
      await this.reportReadiness(record, ready)
    }
    return {
      notifyReadyState,
      notifyReady: () => notifyReadyState(true),
      notifyPlayState: whileActive((isPlaying: boolean) => {
        // A player whose file failed also pauses, which must not wipe the failure out.
        if (isPlaying) store().setPlaybackError(null)
        // What it reports from here on is true, also the 0 of a film that has ended right after a seek.
        else this.lastSeek = undefined
        store().setIsPlaying(isPlaying)
      }),
      notifyTimeUpdate: whileActive((time: number) => {
        if (!this.isBehindRecentSeek(time)) store().setPlayingProgress(time, mediaId)
      }),
      notifyVolume: whileActive((volume: number) => store().setPlayingVolume(clampVolume(volume))),
      notifyError: whileActive(storeFailure),
      unregister: whileActive(() => {
        this.expectSuccessor(mediaId)
        this.activate(undefined)
      }),
    }
  }

  async play(mediaId: PlaybackMediaId): Promise<PlayResult> {
    const record = this.hostOf(mediaId)
    if (record && record.host.isReady() !== record.ready) this.markReadiness(record, !record.ready)
    if (!record?.ready) {
      this.pendingPlayMediaId = mediaId
      return 'queued'
    }
    record.inFlightPlay ??= this.start(record).finally(() => {
      record.inFlightPlay = undefined
    })
    return record.inFlightPlay
  }

  /** Also cancels a queued play, whichever media it was for. */
  pause(mediaId: PlaybackMediaId): PauseResult {
    this.pendingPlayMediaId = undefined
    const record = this.hostOf(mediaId)
    record?.host.pause()
    return record ? 'paused' : 'blocked'
  }

  async toggle(mediaId: PlaybackMediaId): Promise<PlayResult | PauseResult> {
    const host = this.hostOf(mediaId)?.host
    const isPlaying = host && (host.isPlaying?.() ?? usePlayStore.getState().isPlaying)
    return isPlaying ? this.pause(mediaId) : this.play(mediaId)
  }

  seek(mediaId: PlaybackMediaId, time: number, options: SeekOptions = {}): 'seeked' {
    if (options.origin === 'user') store().recordUserSeek(mediaId)
    store().setPlayingProgress(time, mediaId)
    this.lastSeek = { target: time, at: Date.now() }
    const record = this.hostOf(mediaId)
    if (record?.ready) record.host.seek(time)
    return 'seeked'
  }

  /** Moves by `step` seconds and answers the new position. A `duration` of 0 means unknown and sets no upper bound. */
  fastForward(mediaId: PlaybackMediaId, step: number, duration = 0, options?: SeekOptions): number {
    const position = Math.min(Math.max(0, storedPosition(mediaId) + step), duration > 0 ? duration : Infinity)
    this.seek(mediaId, position, options)
    return position
  }

  setVolume(volume: number): 'volume-updated' {
    const clamped = clampVolume(volume)
    store().setPlayingVolume(clamped)
    if (this.activeHost?.ready) this.activeHost.host.setVolume(clamped)
    return 'volume-updated'
  }

  /**
   * Each layout of a note has a player of its own, and a player is made anew for another language or copy of the sound.
   * One that takes at once the place of one that played goes on playing.
   */
  private expectSuccessor(mediaId: PlaybackMediaId): void {
    if (!usePlayStore.getState().isPlaying) return
    this.pendingPlayMediaId = mediaId
    setTimeout(() => {
      if (this.pendingPlayMediaId === mediaId && !this.hostOf(mediaId)) this.pendingPlayMediaId = undefined
    })
  }

  private hostOf(mediaId: PlaybackMediaId): ActiveHost | undefined {
    return this.activeHost?.mediaId === mediaId ? this.activeHost : undefined
  }

  private activate(record: ActiveHost | undefined): void {
    this.activeHost = record
    store().setActiveMediaId(record?.mediaId ?? null)
    store().setIsReady(record?.ready ?? false)
    store().setPlaybackError(null)
    if (!record) store().setIsPlaying(false)
  }

  /** A player that becomes ready resumes at the stored position and volume. */
  private markReadiness(record: ActiveHost, ready: boolean): void {
    record.ready = ready
    store().setActiveMediaId(record.mediaId)
    store().setIsReady(ready)
    if (!ready) return
    record.host.seek(storedPosition(record.mediaId))
    record.host.setVolume(usePlayStore.getState().playingVolume)
  }

  private async reportReadiness(record: ActiveHost, ready: boolean): Promise<void> {
    this.markReadiness(record, ready)
    if (!ready || this.pendingPlayMediaId !== record.mediaId) return
    this.pendingPlayMediaId = undefined
    await this.play(record.mediaId)
  }

  /** The outcome of a player that was replaced meanwhile says nothing about its successor, so it is not stored. */
  private async start(record: ActiveHost): Promise<PlayResult> {
    try {
      await record.host.play()
      if (this.activeHost === record) store().setPlaybackError(null)
      return 'played'
    } catch (error) {
      if (this.activeHost === record) storeFailure(tryGetErrorMessage(error))
      return 'failed'
    }
  }

  private isBehindRecentSeek(time: number): boolean {
    return !!this.lastSeek && Date.now() - this.lastSeek.at < SEEK_GUARD_MS && time < this.lastSeek.target
  }
}

function storeFailure(message: string): void {
  store().setPlaybackError(message)
  store().setIsPlaying(false)
}

export const playbackController = new PlaybackControllerService()
