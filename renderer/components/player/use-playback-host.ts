/*
 * Connects a `QmPlayer` to the playback controller in both directions. Commands from the
 * controller reach the player through its handle, and the player's callbacks are passed on as
 * notifications of the current registration. The volume comes from the play store, so the player
 * follows that one and not its own remembered volume.
 */
import { usePageActiveEffect } from '@renderer/components/layout/page-activity'
import { type PlaybackRegistration, playbackController } from '@renderer/services/playback/playback-controller'
import { type PlaybackMediaId, usePlayStore } from '@renderer/store/play.store'
import { useRef } from 'react'
import type { QmPlayerHandle } from './qm-player'

/**
 * Makes a player the window's active one while its page is shown. Spread the answer onto the `QmPlayer`; bars and
 * shortcuts then drive it through `playbackController`.
 */
export function usePlaybackHost(mediaId: PlaybackMediaId) {
  const player = useRef<QmPlayerHandle>(null)
  const registration = useRef<PlaybackRegistration>(undefined)
  const volume = usePlayStore((store) => store.playingVolume)

  usePageActiveEffect(() => {
    // The functions look up `player.current` when they are called, so the registration may be made
    // before the player is mounted and stays valid if the handle is replaced.
    registration.current = playbackController.registerHost(mediaId, {
      isReady: () => player.current?.isReady() ?? false,
      isPlaying: () => player.current?.getPlyr()?.playing ?? false,
      async play() {
        // The handle reports failure as false, while a host signals it by throwing. A missing
        // player gives undefined and throws as well.
        if (!(await player.current?.play())) throw new Error('Player rejected play request')
      },
      pause: () => player.current?.pause(),
      seek: (time) => player.current?.seek(time),
      setVolume: (next) => player.current?.setVolume(next),
    })
    return registration.current.unregister
  }, [mediaId])

  // The callbacks may fire before the first registration exists, hence the optional calls; such a
  // notification is dropped.
  return {
    ref: player,
    volume,
    onReadyStateChange: (ready: boolean) => void registration.current?.notifyReadyState(ready),
    onPlaybackError: (message: string) => registration.current?.notifyError(message),
    onPlay: (isPlaying: boolean) => registration.current?.notifyPlayState(isPlaying),
    onTimeUpdate: (time: number) => registration.current?.notifyTimeUpdate(time),
    onVolume: (next: number) => registration.current?.notifyVolume(next),
  }
}
