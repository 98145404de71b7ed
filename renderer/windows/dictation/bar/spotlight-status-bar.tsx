/*
 * Draws the status line of the dictation bar, with one content for each stage or group of like
 * stages. The stage, volume and error come in as props, and presses go out through the three
 * callbacks; only the elapsed time is kept here. A change of stage gives the content a new key,
 * which fades the old one out before the new one comes in, unless both stages share a key.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { AudioVisualizer, VOICE_CENTER_VISUALIZER_COMPACT_PRESET } from '@renderer/components/display/audio-visualizer'
import { useI18n } from '@renderer/components/text/use-i18n'
import { DictationState } from '@shared/dictation/state'
import { DICTATION_SPOTLIGHT_WINDOW } from '@shared/dictation/window-sizes'
import { extractI18nKeyFromMessage } from '@shared/i18n/key-in-message'
import { I18nKey } from '@shared/i18n/keys'
import { Check, ClipboardCheck, Sparkles, Square, TriangleAlert, X } from 'lucide-react'
import { AnimatePresence, m } from 'motion/react'
import { type ReactNode, useEffect, useState } from 'react'
import { LOADING_LEVEL } from '../batch-dictation-app'
import { Beating } from '../beating'

/** The mark at its end asks for a plain sign, in the colour of the text. */
const LIGHTNING = '⚡\uFE0E'

/**
 * Shared by the check mark and the close button of the finished stage; the button adds a delay of
 * 0.3 seconds and so follows the mark.
 */
const POP_IN = { type: 'spring', stiffness: 300, damping: 20 } as const

interface SpotlightStatusBarProps {
  stage: DictationState
  /** From 0 to 100. */
  volume: number
  /**
   * Read in the closing stage alone; without it that stage draws nothing.
   */
  errorMessage?: string
  onStop(): void
  onRetry(): void
  onClose(): void
}

const Divider = () => <span aria-hidden className="h-4 w-px shrink-0 bg-white/15" />
/**
 * Takes up the free width and so pushes what follows to the right end.
 */
const Space = () => <span className="flex-1" />

const Level = ({ height, volume }: { height: number; volume: number }) => (
  <AudioVisualizer {...VOICE_CENTER_VISUALIZER_COMPACT_PRESET} height={height} barColor="white" volume={volume} />
)

const Centred = ({ children }: { children: ReactNode }) => (
  <span className="flex flex-1 items-center justify-center">{children}</span>
)

const Badge = ({ className, children }: { className: string; children: ReactNode }) => (
  <span className={`flex items-center gap-1.5 rounded-full px-2.5 py-1 text-xs ${className}`}>{children}</span>
)

/**
 * Takes whole seconds: 75 gives 01:15. There is no hours part, so 3725 gives 62:05, and from 100
 * minutes on the first part simply grows longer.
 */
function formatElapsed(seconds: number): string {
  return [Math.floor(seconds / 60), seconds % 60].map((part) => String(part).padStart(2, '0')).join(':')
}

/**
 * Counts from its own mounting. Leaving the recording stage unmounts it, so the next recording
 * starts at 00:00 again.
 */
function ElapsedTime() {
  const [seconds, setSeconds] = useState(0)
  useEffect(() => {
    // The updater form is needed because the effect runs once: a plain seconds + 1 would see 0 for
    // ever and stop at 1.
    const timer = setInterval(() => setSeconds((count) => count + 1), 1000)
    return () => clearInterval(timer)
  }, [])
  return (
    // Read out every second, it would drown the dictation.
    <span aria-hidden className="text-white/70 text-xs tabular-nums">
      {formatElapsed(seconds)}
    </span>
  )
}

/**
 * Both layers fill the same box, and the second lies on top. They share a period of 1.5, but the
 * lower one has the larger scale and a delay.
 */
const RecordingDot = () => (
  <span aria-hidden className="relative size-2.5 shrink-0">
    <Beating
      seconds={1.5}
      scale={1.6}
      opacity={0}
      delay={0.2}
      className="absolute inset-0 rounded-full bg-red-500 opacity-50"
    />
    <Beating seconds={1.5} scale={1.2} opacity={0.7} className="absolute inset-0 rounded-full bg-red-500" />
  </span>
)

/**
 * Content on its way out keeps the props it was last drawn with, so the old stage stays readable
 * while it fades, even though the bar already has the next one.
 */
function Content({ stage, volume, errorMessage, onStop, onRetry, onClose }: SpotlightStatusBarProps) {
  const t = useI18n()
  switch (stage) {
    case DictationState.INITIALIZING:
    // The level is a fixed one here, so the bars do not depend on the volume that comes in.
    case DictationState.LOADING:
      return (
        <Centred>
          <Level height={18} volume={LOADING_LEVEL} />
        </Centred>
      )
    // The only stage that shows the live volume and offers to stop. The visible ESC is hidden from
    // screen readers, which get the button's label instead.
    case DictationState.RECORDING:
      return (
        <>
          <RecordingDot />
          <Level height={16} volume={volume} />
          <Divider />
          <Space />
          <ElapsedTime />
          <Divider />
          <QmButton
            size="xs"
            variant="ghost"
            data-testid="spotlight-stop-btn"
            aria-label={t(I18nKey.common.stop)}
            className="-mr-1.5 px-1.5"
            onClick={onStop}
          >
            <span aria-hidden className="flex items-center gap-1.5">
              <Square size={10} fill="currentColor" />
              <span className="text-[10px] text-white/60">ESC</span>
            </span>
          </QmButton>
        </>
      )
    case DictationState.TRANSCRIBING:
      return (
        <>
          <Beating seconds={1.2} opacity={1} className="opacity-40">
            {LIGHTNING}
          </Beating>
          <span className="text-white/80 text-xs">{t(I18nKey.dictation.window.transcribing)}</span>
          <Divider />
        </>
      )
    case DictationState.AI_PROCESSING:
      return (
        <Centred>
          <Badge className="bg-info/15 text-info">
            <Sparkles size={14} className="animate-spin [animation-duration:2s]" />
            {t(I18nKey.dictation.window.rewriting)}
          </Badge>
        </Centred>
      )
    // Typing already reads as completed. Both stages share this content and its key, so going from
    // one to the other does not pop the check mark a second time.
    case DictationState.TYPING:
    case DictationState.COMPLETED:
      return (
        <>
          <Centred>
            <Badge className="bg-success/15 text-success">
              <m.span initial={{ scale: 0 }} animate={{ scale: 1 }} transition={POP_IN}>
                <Check size={14} />
              </m.span>
              {t(I18nKey.global.status.completed)}
            </Badge>
          </Centred>
          <m.span
            className="absolute right-2"
            initial={{ scale: 0, opacity: 0 }}
            animate={{ scale: 1, opacity: 1 }}
            transition={{ ...POP_IN, delay: 0.3 }}
          >
            <QmButton
              size="mini-icon"
              variant="ghost"
              aria-label={t(I18nKey.common.close)}
              leftSection={<X size={14} />}
              onClick={onClose}
            />
          </m.span>
        </>
      )
    // Offers no button, unlike the finished stage.
    case DictationState.COPIED:
      return (
        <>
          <ClipboardCheck size={16} className="shrink-0 text-warning" />
          <span className="line-clamp-2 whitespace-normal text-white/90 text-xs leading-tight">
            {t(I18nKey.dictation.window.copied)}
          </span>
        </>
      )
    case DictationState.CLOSING: {
      // The bar keeps its place even then, since its height is set on the outer element.
      if (!errorMessage) return null
      // If the message carries an i18n key, that key is translated; otherwise the message itself
      // is handed to t. The title holds the full wording, as the visible text is cut after two
      // lines.
      const message = t(extractI18nKeyFromMessage(errorMessage) ?? errorMessage)
      return (
        <>
          <TriangleAlert size={16} className="shrink-0 text-destructive" />
          <span title={message} className="line-clamp-2 whitespace-normal text-[11px] text-destructive leading-tight">
            {message}
          </span>
          <Space />
          <QmButton size="xs" variant="ghost" className="-mr-1.5" label={I18nKey.common.retry} onClick={onRetry} />
        </>
      )
    }
  }
}

const isLoading = (stage: DictationState) => stage === DictationState.INITIALIZING || stage === DictationState.LOADING
/**
 * Used for the key below; the pairs here and in isLoading have to match the cases that share
 * content in Content, or a fade would come between equal contents.
 */
const isDone = (stage: DictationState) => stage === DictationState.TYPING || stage === DictationState.COMPLETED

/** Stages with the same content have the same key, so that nothing fades between them. */
const contentOf = (stage: DictationState) => (isLoading(stage) ? 'loading' : isDone(stage) ? 'done' : stage)

/**
 * With the wait mode, the old content takes 0.15 seconds to leave and the new one another 0.15 to
 * appear. The content present at the start does not fade in. The fixed height keeps the bar from
 * jumping in the gap between the two.
 */
export const SpotlightStatusBar = (props: SpotlightStatusBarProps) => (
  <div
    role="status"
    data-testid="spotlight-status-bar"
    data-stage={props.stage}
    style={{ height: DICTATION_SPOTLIGHT_WINDOW.headerHeight }}
  >
    <AnimatePresence mode="wait" initial={false}>
      <m.div
        key={contentOf(props.stage)}
        className="relative flex h-full items-center gap-2.5 whitespace-nowrap px-3"
        initial={{ opacity: 0 }}
        animate={{ opacity: 1 }}
        exit={{ opacity: 0 }}
        transition={{ duration: 0.15 }}
      >
        <Content {...props} />
      </m.div>
    </AnimatePresence>
  </div>
)
