import { cn } from '@renderer/utils/cn'
import { useLayoutEffect, useRef } from 'react'
import { buildEnvelopeDrivenBarRatios, clamp, clampBarCount, type VisualizerShape } from './visualizer-shape'

/** A changing height would have the page laid out and painted anew for every frame. */
const BAR_TRANSITION = 'transform 140ms cubic-bezier(0.22, 1, 0.36, 1)'

const BAR_COLORS = { auto: 'bg-foreground', black: 'bg-black', white: 'bg-white' }
export type BarColor = keyof typeof BAR_COLORS

export interface AudioVisualizerProps extends Partial<VisualizerShape> {
  /** 0 to 100. */
  volume?: number
  /** False puts every bar at rest. */
  isActive?: boolean
  /** In pixels, like `gap` and `height`. */
  barWidth?: number
  gap?: number
  height?: number
  barColor?: BarColor
  className?: string
}

export const VOICE_CENTER_VISUALIZER_PRESET = {
  profile: 'voiceCenter',
  barCount: 11,
  barWidth: 2,
  gap: 2,
  minScale: 0.08,
  spreadThreshold: 0.28,
  silenceThreshold: 10,
} as const satisfies AudioVisualizerProps

export const VOICE_CENTER_VISUALIZER_COMPACT_PRESET = { ...VOICE_CENTER_VISUALIZER_PRESET, barCount: 9, gap: 1 }

/** A live level as a small row of bars. They move only when the level changes. */
export function AudioVisualizer(props: AudioVisualizerProps) {
  const { volume = 0, isActive = true, profile = 'voiceCenter', barColor = 'auto', className } = props
  const barCount = clampBarCount(props.barCount ?? 5)
  const height = clamp(props.height ?? 20, 8, 200)
  const minScale = clamp(props.minScale ?? 0.15, 0.1, 0.5)
  const spreadThreshold = clamp(props.spreadThreshold ?? 0.2, 0, 0.8)
  const silenceThreshold = clamp(props.silenceThreshold ?? 20, 0, 100)
  const row = useRef<HTMLDivElement>(null)
  const previousVolume = useRef(volume)

  // Straight into the elements: the level changes up to 30 times a second.
  useLayoutEffect(() => {
    const shape = { profile, barCount, minScale, spreadThreshold, silenceThreshold }
    const ratios = buildEnvelopeDrivenBarRatios(shape, isActive ? volume : 0, previousVolume.current)
    previousVolume.current = isActive ? volume : 0
    ratios.forEach((ratio, index) => {
      const bar = row.current?.children[index]
      if (bar instanceof HTMLElement) bar.style.transform = `scaleY(${ratio})`
    })
  }, [volume, isActive, minScale, barCount, spreadThreshold, silenceThreshold, profile])

  return (
    <div
      ref={row}
      aria-hidden
      className={cn('flex items-center justify-center', className)}
      style={{ gap: clamp(props.gap ?? 2, 0, 12), height }}
    >
      {Array.from({ length: barCount }, (_, index) => (
        <span
          key={index}
          className={cn('h-full rounded-full', BAR_COLORS[barColor])}
          style={{ width: clamp(props.barWidth ?? 2, 1, 12), transition: BAR_TRANSITION }}
        />
      ))}
    </div>
  )
}
