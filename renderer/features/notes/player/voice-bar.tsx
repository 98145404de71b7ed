/*
 * Draws the play button, file name, position and volume for the current media. Position, volume
 * and play state come from the play store, while every change goes out through the actions of
 * `useVoiceBar`, which the keyboard shortcuts share. When the file is missing, the play button
 * turns into the one that binds the record to another file.
 */
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { Slider } from '@renderer/components/choice/slider'
import { useI18n } from '@renderer/components/text/use-i18n'
import { toPlaybackMediaKey, usePlayStore } from '@renderer/store/play.store'
import { formatSecond } from '@renderer/utils/date'
import { getFileNameByPath } from '@renderer/utils/file-name'
import { I18nKey } from '@shared/i18n/keys'
import { Link, Pause, Play, Volume2, VolumeX } from 'lucide-react'
import type { KeyboardEvent } from 'react'
import { useVoiceBar, useVoiceBarHotkeys, VOLUME_STEP } from './use-voice-bar'

/**
 * A position of zero reads `00:00`. The length is formatted without this fallback, so an unknown
 * one reads `--`.
 */
const formatPosition = (seconds: number) => formatSecond(seconds, '00:00')
/**
 * Rounded because 0.55 * 100 is not exactly 55 in floating point.
 */
const formatVolume = (volume: number) => `${Math.round(volume * 100)}%`

/** The controls of a player that is off screen. */
export function VoiceBar() {
  const t = useI18n()
  const bar = useVoiceBar()
  const { media, isFileNoExist } = bar
  const isPlaying = usePlayStore((store) => store.isPlaying)
  const volume = usePlayStore((store) => store.playingVolume)
  // Positions are kept per media, unlike the volume and the play state. Zero stands in both for no
  // media and for one without a stored position.
  const position = usePlayStore((store) => (media && store.playingProgress[toPlaybackMediaKey(media.id)]) ?? 0)
  // Zero means that the length is not known. The seek slider is then disabled, its value is held
  // at 0 by `Math.min`, and its range becomes 0 to 1.
  const duration = media?.fileDuration ?? 0
  const PlayIcon = isPlaying ? Pause : Play
  const VolumeIcon = volume > 0 ? Volume2 : VolumeX
  // The bar owns the page's shortcuts, so they work only while it is mounted.
  useVoiceBarHotkeys(bar)

  /** After a click on a slider, that has the keys, and no use for this one. */
  function playBySpace(event: KeyboardEvent) {
    // Other keys stay with the slider, whose arrow keys move its own value.
    if (event.key !== ' ') return
    // Also tells the page shortcut that this press is taken, since that one skips events whose
    // default was prevented. Without it, one press could toggle twice.
    event.preventDefault()
    bar.onTogglePause()
  }

  // While the seek slider moves, each value is sought at once through `onSeek`, and letting go
  // calls `onChangeProgress` with the final one. The displayed value is cut to the length, so a
  // stored position of 70 in a media of 60 seconds puts the thumb at the end, while the label
  // below still shows the stored position.
  return (
    <div className="grid h-15 grid-cols-[32px_minmax(0,1fr)_120px] items-center gap-4 border-t px-4">
      <QmTooltipButton
        size="icon"
        variant={isFileNoExist ? 'destructive' : 'default'}
        className="size-8 rounded-full"
        aria-label={t(isFileNoExist ? I18nKey.common.rebindFile : I18nKey.transcription.voiceBar.play)}
        aria-pressed={isFileNoExist ? undefined : isPlaying}
        tooltip={isFileNoExist ? I18nKey.common.fileNotFoundTooltip : undefined}
        data-testid="note-voicebar-play-button"
        leftSection={isFileNoExist ? <Link size={14} /> : <PlayIcon size={14} className="fill-current" />}
        onClick={isFileNoExist ? bar.onRebindFile : bar.onTogglePause}
      />
      <div className="flex flex-col items-start">
        <button
          type="button"
          className="max-w-full truncate rounded-sm text-xs leading-5 underline-offset-2 hover:underline"
          onClick={bar.onShowFile}
        >
          {isFileNoExist && <span className="mr-2 font-medium text-destructive">{t(I18nKey.common.fileNotFound)}</span>}
          {getFileNameByPath(media?.filePath)}
        </button>
        <Slider
          aria-label={t(I18nKey.transcription.player.seek)}
          showTooltip
          min={0}
          // A slider cannot draw an empty range.
          max={duration || 1}
          disabled={!duration}
          step={1}
          value={Math.min(position, duration)}
          formatTooltip={formatPosition}
          onKeyDown={playBySpace}
          onChange={bar.onSeek}
          onChangeEnd={bar.onChangeProgress}
        />
      </div>
      <div>
        <div className="flex items-center gap-2">
          <VolumeIcon size={14} className="shrink-0 text-muted-foreground" />
          <Slider
            aria-label={t(I18nKey.transcription.player.volume)}
            showTooltip
            min={0}
            max={1}
            step={VOLUME_STEP}
            value={volume}
            formatTooltip={formatVolume}
            onKeyDown={playBySpace}
            onChange={bar.onChangeVolume}
          />
        </div>
        <p
          data-testid="note-voicebar-progress-label"
          className="whitespace-nowrap text-right text-[11px] text-muted-foreground tabular-nums leading-5"
        >
          {formatPosition(position)} / {formatSecond(duration)}
        </p>
      </div>
    </div>
  )
}
