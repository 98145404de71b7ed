/*
 * Plots percentages over time as an SVG line chart with a read-out at the pointer.
 * PerformanceBenchmarkTrendChart adds the title and legend and measures its frame; TrendChartSvg
 * turns that width into scales, which the grid, the curves and the read-out share so that they
 * line up. The hovered position is stored as a measured time rather than a pixel, so points of
 * several series at that time are marked together. The points of a series must come in ascending
 * order of time, since the last one is taken as its end.
 */
import { Badge } from '@renderer/components/display/badge'
import { useI18n } from '@renderer/components/text/use-i18n'
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import { ticks } from 'd3-array'
import { curveMonotoneX, line } from 'd3-shape'
import { type PointerEvent, useEffect, useMemo, useRef, useState } from 'react'
import type { TrendPoint, TrendSeries } from '../advice/views'

const DEFAULT_HEIGHT = 248
/**
 * In a narrower frame the drawing keeps this width and the viewBox scales it down. It also serves
 * the first render, when the measured width is still 0.
 */
const MIN_CHART_WIDTH = 320
const RESIZE_DELAY_MS = 80
const PADDING = { top: 16, right: 16, bottom: 28, left: 16 }
const PERCENTAGES = [0, 25, 50, 75, 100]
/**
 * In units of the viewBox. The box grows with its rows: two series make it 24 + 2 * 18 = 60 high.
 */
const TOOLTIP = { width: 132, head: 24, row: 18 }

const clampValue = (value: number, least: number, most: number) => Math.max(least, Math.min(most, value))

/** The nearest of the sorted times; of two equally near ones the earlier. */
export const findNearestX = (times: readonly number[], x: number) =>
  times.reduce<number | undefined>(
    (best, time) => (best === undefined || Math.abs(time - x) < Math.abs(best - x) ? time : best),
    undefined,
  )

interface DrawingProps {
  series: TrendSeries[]
  width: number
  height: number
  label: string
}

/**
 * The memo compares series by identity. Moving the pointer changes only state inside
 * TrendChartSvg, so the scales are reused while hovering.
 */
function useScales({ series, width, height }: DrawingProps) {
  return useMemo(() => {
    const plot = { left: PADDING.left, right: width - PADDING.right, top: PADDING.top, bottom: height - PADDING.bottom }
    // At least 1, so that x does not divide by zero when there are no points or only one at time
    // 0.
    const lastTime = Math.max(1, ...series.map(({ points }) => points.at(-1)?.x ?? 0))
    // For a width of 320 the plot runs from 16 to 304; with a lastTime of 10, time 5 falls on 16 +
    // 288 * 5 / 10 = 160.
    const x = (time: number) => plot.left + ((plot.right - plot.left) * time) / lastTime
    // SVG counts y downwards, so the value is subtracted from the bottom. At height 248 the plot
    // spans 16 to 220, which puts 50 % at 118. Values outside 0 to 100 are drawn on the edge.
    const y = (value: number) => plot.bottom - ((plot.bottom - plot.top) * clampValue(value, 0, 100)) / 100
    const path = line<TrendPoint>(
      (point) => x(point.x),
      (point) => y(point.y),
    ).curve(curveMonotoneX)
    // Series may share times, so each is kept once. The comparator is needed because sort compares
    // as text by default and would put 10 before 2.
    const times = [...new Set(series.flatMap(({ points }) => points.map((point) => point.x)))].sort((a, b) => a - b)
    return { plot, lastTime, x, y, path, times }
  }, [series, width, height])
}

type Scales = ReturnType<typeof useScales>

/**
 * Short runs ask for fewer vertical lines: a lastTime of 3 asks for 4 and gets 0, 1, 2 and 3,
 * while long runs ask for about 6. The labels are drawn in a pass of their own after the lines,
 * since SVG paints later elements on top.
 */
function Grid({ plot, lastTime, x, y }: Scales) {
  return (
    <>
      {PERCENTAGES.map((value) => (
        <line
          key={value}
          x1={plot.left}
          x2={plot.right}
          y1={y(value)}
          y2={y(value)}
          strokeDasharray="4 6"
          className="stroke-border"
        />
      ))}
      {ticks(0, lastTime, Math.min(lastTime + 1, 6)).map((time) => (
        <line key={time} x1={x(time)} x2={x(time)} y1={plot.top} y2={plot.bottom} className="stroke-border/50" />
      ))}
      {PERCENTAGES.map((value) => (
        <text
          key={value}
          x={plot.right - 4}
          y={y(value) - 4}
          textAnchor="end"
          className="fill-muted-foreground text-[10px]"
        >
          {value}%
        </text>
      ))}
    </>
  )
}

/**
 * Lists the series that have a point at exactly this time. Strict equality is enough, because the
 * hovered time was itself picked from the x values of the points. A series without a sample there
 * gets no row.
 */
function ReadOut({ series, time, scales }: { series: TrendSeries[]; time: number; scales: Scales }) {
  const { plot, x, y } = scales
  const rows = series.flatMap(({ id, label, color, points }) => {
    const point = points.find((each) => each.x === time)
    return point ? [{ id, label, color, value: point.y }] : []
  })
  // The hovered time can outlive a change of series and match no point any more. Leaving here also
  // keeps Math.max below from running on an empty list.
  if (rows.length === 0) return null
  // Centred on the time, then kept inside the plot: at a width of 320 the left edge stays between
  // 16 and 304 - 132 = 172.
  const left = Math.max(PADDING.left, Math.min(x(time) - TOOLTIP.width / 2, plot.right - TOOLTIP.width))
  const highest = y(Math.max(...rows.map(({ value }) => value)))
  // Aims at 84 above the highest point, but the lower limit of 28 has the last word. At a height
  // of 150 the plot ends at 122, so the inner minimum is at most 26 and the box always stands at
  // 28.
  const top = Math.max(28, Math.min(highest - 84, plot.bottom - 96))
  return (
    <g className="pointer-events-none">
      <line
        x1={x(time)}
        x2={x(time)}
        y1={plot.top}
        y2={plot.bottom}
        strokeDasharray="4 6"
        className="stroke-muted-foreground"
      />
      <g transform={`translate(${left} ${top})`}>
        <rect
          width={TOOLTIP.width}
          height={TOOLTIP.head + TOOLTIP.row * rows.length}
          rx={12}
          className="fill-popover stroke-border"
        />
        <text x={12} y={16} className="fill-muted-foreground text-[11px]">
          {time.toFixed(2)}s
        </text>
        {rows.map(({ id, label, color, value }, index) => (
          <g key={id} transform={`translate(0 ${TOOLTIP.row * index})`}>
            <circle cx={15} cy={30} r={4} fill={color} />
            <text x={25} y={34} className="fill-foreground text-[11px]">
              {label} {Math.round(value)}%
            </text>
          </g>
        ))}
      </g>
    </g>
  )
}

export function TrendChartSvg(props: DrawingProps) {
  const { series, height, label } = props
  const width = Math.max(props.width, MIN_CHART_WIDTH)
  const scales = useScales({ ...props, width })
  const { plot, lastTime, x, y, path, times } = scales
  // Undefined while the pointer is away or when there is no point to choose.
  const [hovered, setHovered] = useState<number>()

  // Measures against the rectangle as shown on screen, because the viewBox may have scaled it. A
  // pointer a quarter of the way across, with a lastTime of 20, means time 5, which then snaps to
  // the nearest measured time.
  function hover({ currentTarget, clientX }: PointerEvent<SVGRectElement>) {
    const shown = currentTarget.getBoundingClientRect()
    setHovered(findNearestX(times, ((clientX - shown.left) / shown.width) * lastTime))
  }

  return (
    <svg
      role="img"
      aria-label={label}
      viewBox={`0 0 ${width} ${height}`}
      width="100%"
      height={height}
      className="rounded-lg bg-linear-to-b from-muted/50 to-transparent"
      onPointerLeave={() => setHovered(undefined)}
    >
      <Grid {...scales} />
      {series.map(({ id, color, points }) => (
        <g key={id}>
          <path
            d={path(points) ?? undefined}
            fill="none"
            stroke={color}
            strokeWidth={3}
            strokeLinecap="round"
            strokeLinejoin="round"
          />
          {points.map((point) => (
            <circle
              key={point.x}
              cx={x(point.x)}
              cy={y(point.y)}
              r={point.x === hovered ? 5 : 3.5}
              fill={color}
              strokeWidth={1.5}
              className="stroke-card"
            />
          ))}
        </g>
      ))}
      <rect
        x={plot.left}
        y={plot.top}
        width={plot.right - plot.left}
        height={plot.bottom - plot.top}
        fill="transparent"
        onPointerMove={hover}
      />
      {hovered !== undefined && <ReadOut series={series} time={hovered} scales={scales} />}
    </svg>
  )
}

/** Follows the frame's width, at once at first and then when its changes have come to rest. */
function useFrameWidth() {
  const frame = useRef<HTMLDivElement>(null)
  const [width, setWidth] = useState(0)
  useEffect(() => {
    const element = frame.current
    if (!element) return
    let timer: ReturnType<typeof setTimeout>
    setWidth(element.clientWidth)
    const observer = new ResizeObserver(() => {
      // Each change restarts the wait, so a burst of them redraws the chart once. On the first
      // call timer is still undefined, which clearTimeout ignores.
      clearTimeout(timer)
      timer = setTimeout(() => setWidth(element.clientWidth), RESIZE_DELAY_MS)
    })
    observer.observe(element)
    // The timer has to go as well as the observer, or a pending one would still set the width
    // after the component has gone.
    return () => {
      clearTimeout(timer)
      observer.disconnect()
    }
  }, [])
  return { frame, width }
}

interface TrendChartProps {
  series: TrendSeries[]
  /**
   * In pixels, for both the frame and the drawing, so the frame has its full height before its
   * width is known.
   */
  height?: number
  className?: string
}

/** How busy the machine was, second by second. */
export function PerformanceBenchmarkTrendChart({ series, height = DEFAULT_HEIGHT, className }: TrendChartProps) {
  const t = useI18n()
  const texts = I18nKey.performanceBenchmark.chart
  const { frame, width } = useFrameWidth()
  return (
    <div className={cn('space-y-3', className)}>
      <div className="flex items-start justify-between gap-4">
        <div>
          <h3 className="font-semibold text-sm">{t(texts.title)}</h3>
          <p className="text-muted-foreground text-xs">{t(texts.description)}</p>
        </div>
        <div className="flex shrink-0 gap-1.5">
          {series.map(({ id, label, color }) => (
            <Badge key={id} variant="outline" className="gap-1.5">
              <span className="size-2 rounded-full" style={{ background: color }} />
              {label}
            </Badge>
          ))}
        </div>
      </div>
      <div ref={frame} style={{ height }}>
        <TrendChartSvg series={series} width={width} height={height} label={t(texts.ariaLabel)} />
      </div>
    </div>
  )
}
