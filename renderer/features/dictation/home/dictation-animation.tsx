/*
 * Draws the moving picture that introduces dictation: icons of a microphone and a note above a
 * white tile with sound bars, and lines of text typed out beneath. It takes no props and records
 * nothing; its only outside input is whether the main window has lost focus.
 */
import { AudioVisualizer, VOICE_CENTER_VISUALIZER_COMPACT_PRESET } from '@renderer/components/display/audio-visualizer'
import { Typewriter } from '@renderer/components/text/typewriter'
import { useI18n } from '@renderer/components/text/use-i18n'
import { cn } from '@renderer/utils/cn'
import { useListenWindowFocus } from '@renderer/utils/use-listen-window-focus'
import { I18nKey } from '@shared/i18n/keys'
import { Languages, Mic, Music } from 'lucide-react'
import './dictation-animation.css'

const { text1, text2, text3 } = I18nKey.dictation.introduceTexts

/** How what is said becomes text. */
export function DictationAnimation() {
  const t = useI18n()
  // While this is set, the root carries `qm-resting`, so one class marks the whole picture.
  const { mainIsBlur } = useListenWindowFocus()
  // The icons are hidden from screen readers, which leaves them the typed text. The preset is
  // spread first so that the values after it win; the volume is fixed at 52, so the bars do not
  // follow a real voice.
  return (
    <div className={cn('flex w-full min-w-0 flex-col items-center px-10 text-white', mainIsBlur && 'qm-resting')}>
      <div aria-hidden className="flex flex-col items-center">
        <span className="relative">
          <Mic size={36} className="qm-speaking" />
          <Music size={16} className="qm-heard absolute top-1/2 left-2.5" />
        </span>
        <span className="relative mt-18 mb-24 grid size-8 place-items-center rounded-lg bg-white">
          <AudioVisualizer
            {...VOICE_CENTER_VISUALIZER_COMPACT_PRESET}
            barCount={7}
            height={14}
            volume={52}
            barColor="black"
          />
          <Languages size={18} className="qm-written absolute top-1/2 left-2" />
        </span>
      </div>
      <Typewriter texts={[text1, text2, text3].map((text) => t(text))} />
    </div>
  )
}
