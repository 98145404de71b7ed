/*
 * Ties a `PlayerSession`, which owns the real player and its elements, to React's life cycle. The
 * component renders only an empty stage; an effect starts a session inside it and replaces that
 * session when the source or the settings really differ. Values that change more often go into the
 * shared `latest` object, which the session reads at each event, so they need no restart. The
 * order of the effects matters: volume and progress are written to `latest` before the session
 * that reads them starts, and track addresses are applied after it.
 */
import 'plyr/dist/plyr.css'
import './player.css'
import { usePageActive } from '@renderer/components/layout/page-activity'
import { useI18n } from '@renderer/components/text/use-i18n'
import type { PlayerOptions } from '@renderer/services/playback/player-options'
import { cn } from '@renderer/utils/cn'
import { deepEqual } from '@shared/utils/deep-equal'
import { type Ref, useEffect, useImperativeHandle, useLayoutEffect, useRef, useState } from 'react'
import type { PlayerSource } from './media-element'
import { playerLabels } from './player-labels'
import { type LatestValues, type PlayerCallbacks, PlayerSession } from './player-session'
import { usePlayerVolumeActions, usePlayerVolumeData } from './player-volume.store'
import type { Plyr } from './plyr'

export interface QmPlayerHandle {
  isReady(): boolean
  /** Answers whether playback started; never throws. */
  play(): Promise<boolean>
  pause(): void
  seek(time: number): void
  setVolume(volume: number): void
  getPlyr(): Plyr | undefined
}

export interface QmPlayerProps extends PlayerCallbacks {
  ref?: Ref<QmPlayerHandle>
  source: PlayerSource
  options: PlayerOptions
  /** Without it, the volume that players last had applies. */
  volume?: number
  /** Seconds to start from. Changing it doesn't move a player that is ready. */
  progress?: number
  captionLanguage?: string
  tone?: 'default' | 'overlay'
  className?: string
}

/** The earlier object, for as long as the new ones say the same. */
function useSameWhileEqual<Value>(value: Value, whatCounts: (value: Value) => unknown = (whole) => whole): Value {
  // Setting state while rendering makes React render again at once, and by then `kept` is the new
  // value, so the comparison holds and the loop ends. Callers get a stable identity to use as an
  // effect dependency.
  const [kept, keep] = useState(value)
  if (deepEqual(whatCounts(kept), whatCounts(value))) return kept
  keep(value)
  return value
}

/** New captions need no new player, which would stop the film at every corrected word. */
const withoutTrackAddresses = (source: PlayerSource) => ({
  ...source,
  tracks: source.tracks?.map(({ src, ...track }) => track),
})

/** The one media player. It doesn't decide what plays: its owner registers it with the playback controller. */
export function QmPlayer(props: QmPlayerProps) {
  const { ref, progress = 0, captionLanguage, tone = 'default', className } = props
  const t = useI18n()
  const isPageActive = usePageActive()
  const remembered = usePlayerVolumeData()
  const { setVolume: rememberVolume } = usePlayerVolumeActions()
  const volume = props.volume ?? remembered.volume
  const source = useSameWhileEqual(props.source, withoutTrackAddresses)
  // Read from the props, because the kept `source` may still hold older track addresses.
  const { tracks } = props.source
  // The labels are built anew at each render, so without the comparison each render would start a
  // new session. The owner's own `i18n` entries win over the labels.
  const settings = useSameWhileEqual({ ...props.options, i18n: { ...playerLabels(t), ...props.options.i18n } })

  const stage = useRef<HTMLDivElement>(null)
  const session = useRef<PlayerSession>(undefined)
  const shownSource = useRef(source)
  // One mutable object for the component's whole life. Writing to it causes no render.
  const latest = useRef<LatestValues>({ callbacks: {}, isReady: false, isPageActive, volume, progress }).current

  // Runs after each render and, as a layout effect, before the other effects, so a session being
  // torn down already calls the newest callbacks. `onVolume` is wrapped to remember the volume
  // before the owner is told.
  useLayoutEffect(() => {
    const onVolume = (reported: number) => {
      rememberVolume(reported)
      props.onVolume?.(reported)
    }
    Object.assign(latest, { callbacks: { ...props, onVolume }, isPageActive })
  })

  useEffect(() => {
    latest.volume = volume
    session.current?.setVolume(volume)
  }, [latest, volume])

  // A new `progress` alone is only stored, for the next time a session becomes ready. A new source
  // also withdraws readiness, so that the new session seeks to `progress` when its data arrives.
  // When only the settings change, this doesn't run, and the new session resumes from the last
  // reported time.
  useEffect(() => {
    latest.progress = progress
    if (shownSource.current === source) return
    shownSource.current = source
    latest.isReady = false
    latest.callbacks.onReadyStateChange?.(false)
  }, [latest, progress, source])

  useEffect(() => {
    if (!stage.current) return
    const started = new PlayerSession(stage.current, source, settings, latest)
    session.current = started
    return () => {
      // Cleared first, so that an owner who uses the handle from a callback during the teardown
      // reaches no session.
      session.current = undefined
      latest.callbacks.onReadyStateChange?.(false)
      started.destroy()
    }
  }, [latest, source, settings])

  // Depends on `source` and `settings` too, since a new session is built from the kept source and
  // may need the newer addresses.
  useEffect(() => session.current?.setTrackAddresses(tracks), [tracks, source, settings])

  useEffect(() => {
    latest.language = captionLanguage
    session.current?.applyCaptionLanguage('player.caption.language_change', 'Caption language changed')
  }, [latest, captionLanguage])

  useEffect(() => {
    if (!isPageActive) session.current?.plyr.pause()
  }, [isPageActive])

  useImperativeHandle(
    ref,
    () => ({
      isReady: () => latest.isReady,
      // Answers false before the player is ready, without trying to play.
      play: async () => latest.isReady && !!(await session.current?.play()),
      pause: () => session.current?.plyr.pause(),
      seek(time) {
        // Stored as well, so that a seek made before the player is ready is carried out once it
        // is.
        latest.progress = time
        session.current?.seek(time)
      },
      setVolume(next) {
        latest.volume = next
        session.current?.setVolume(next)
        rememberVolume(next)
      },
      getPlyr: () => session.current?.plyr,
    }),
    [latest, rememberVolume],
  )

  const surface = source.type === 'audio' ? 'audio' : 'video'
  return <div ref={stage} className={cn('qm-player', className)} data-surface={surface} data-tone={tone} />
}
