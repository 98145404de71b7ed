/*
 * Draws the decorative half of the dialog: music notes leave three program icons, a character
 * comes out of the visualizer below them, and a letter out of the translation icon below that. The
 * components only set classes, distances and delays; the imported stylesheet is where such classes
 * get their movement. The delays of 0 to 0.1, then 1.5 and 3 seconds put the three stages in
 * order. The picture is hidden from screen readers, but the typed texts under it are not.
 */
import { AudioVisualizer, VOICE_CENTER_VISUALIZER_COMPACT_PRESET } from '@renderer/components/display/audio-visualizer'
import { Typewriter } from '@renderer/components/text/typewriter'
import { useI18n } from '@renderer/components/text/use-i18n'
import { cn } from '@renderer/utils/cn'
import { useListenWindowFocus } from '@renderer/utils/use-listen-window-focus'
import { I18nKey } from '@shared/i18n/keys'
import { CirclePlay, Globe, Languages, MessageCircle, Music } from 'lucide-react'
import type { CSSProperties, ReactNode } from 'react'
import './animation.css'

/** Three programs, and the way of a note from each to the middle, in pixels. */
const PROGRAMS = [
  { id: 'chat', icon: MessageCircle, x: 75, y: 150, delay: 0 },
  { id: 'video', icon: CirclePlay, x: 0, y: 160, delay: 0.1 },
  { id: 'web', icon: Globe, x: -75, y: 150, delay: 0 },
]

interface MovingProps {
  kind: 'qm-falling' | 'qm-emerging'
  x?: number
  y: number
  /** Seconds. */
  delay: number
  children: ReactNode
}

/**
 * Sits at the middle of its parent's lower edge, so the parent has to be positioned, as the
 * `relative` spans below are. For the chat icon, x 75 and y 150 become `--fall-x: 75px` and
 * `--fall-y: 150px`. Icons 36 pixels wide with gaps of 40 have their centres 76 apart, which is
 * why about 75 to either side leads to the middle one.
 */
function Moving({ kind, x = 0, y, delay, children }: MovingProps) {
  // The cast is needed because CSSProperties does not know custom properties.
  const way = { '--fall-x': `${x}px`, '--fall-y': `${y}px`, animationDelay: `${delay}s` } as CSSProperties
  return (
    <span className={`${kind} absolute top-full left-1/2 -ml-2 text-xs`} style={way}>
      {children}
    </span>
  )
}

/** How everything that plays becomes text, and the text another language. */
export function GlobalRealtimeAnimation() {
  const t = useI18n()
  // While the main window is blurred, the root carries an extra class, `qm-resting`, for the
  // stylesheet to act on.
  const { mainIsBlur } = useListenWindowFocus()
  const { text1, text2, text3, text4, text5 } = I18nKey.global.introduceTexts
  return (
    <div className={cn('flex w-full flex-col items-center px-4 text-white', mainIsBlur && 'qm-resting')}>
      <div aria-hidden className="flex flex-col items-center">
        <div className="flex gap-10">
          {PROGRAMS.map(({ id, icon: Icon, ...way }) => (
            <span key={id} className="relative grid size-9 place-items-center rounded-lg bg-white/15">
              <Icon size={20} />
              <Moving kind="qm-falling" {...way}>
                <Music size={16} />
              </Moving>
            </span>
          ))}
        </div>
        <span className="relative mt-36 grid h-10 w-14 place-items-center rounded-lg bg-white/15">
          <AudioVisualizer {...VOICE_CENTER_VISUALIZER_COMPACT_PRESET} barCount={7} volume={52} barColor="white" />
          <Moving kind="qm-emerging" y={65} delay={1.5}>
            文
          </Moving>
        </span>
        <span className="relative mt-24 mb-20">
          <Languages size={24} />
          <Moving kind="qm-emerging" y={40} delay={3}>
            A
          </Moving>
        </span>
      </div>
      <Typewriter texts={[text1, text2, text3, text4, text5].map((text) => t(text))} />
    </div>
  )
}
