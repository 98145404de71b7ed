/*
 * Draws the small dictation window, a rounded box with one sign for the current stage.
 * BatchDictationApp reads the stage from the runtime store and passes it to the header, which
 * fades from one sign to the next, and Sign picks the picture. Volume and error text do not come
 * down as props, because Sign reads them from the store itself. A click on the tick of a completed
 * dictation marks the window as closing in that store.
 */
import { AudioVisualizer, VOICE_CENTER_VISUALIZER_COMPACT_PRESET } from '@renderer/components/display/audio-visualizer'
import { useI18n } from '@renderer/components/text/use-i18n'
import { DictationState } from '@shared/dictation/state'
import { DICTATION_BATCH_WINDOW } from '@shared/dictation/window-sizes'
import { I18nKey } from '@shared/i18n/keys'
import { CircleCheck, LoaderCircle, Mic, Pencil, Sparkles, TriangleAlert } from 'lucide-react'
import { AnimatePresence, m } from 'motion/react'
import { Beating } from './beating'
import { useDictationRuntimeActions, useDictationRuntimeData } from './runtime.store'

/**
 * Half the content width, rounded down to whole pixels, plus 4. A width of 41 would give 20 + 4 =
 * 24.
 */
const SIZE = Math.floor(DICTATION_BATCH_WINDOW.contentWidth / 2) + 4
/** Of the bars while the engine is made ready. */
export const LOADING_LEVEL = 52

interface BatchDictationStatusHeaderProps {
  stage: DictationState
  onClose(): void
}

/**
 * A sign that is fading out keeps the stage it was given, but still follows the store for volume
 * and error text.
 */
function Sign({ stage, onClose }: BatchDictationStatusHeaderProps) {
  const t = useI18n()
  const { volume, errorMessage } = useDictationRuntimeData()
  switch (stage) {
    case DictationState.INITIALIZING:
    case DictationState.LOADING:
    case DictationState.RECORDING: {
      // The store's volume goes back to 0 when a dictation begins, so before recording the bars
      // take a fixed level instead.
      const level = stage === DictationState.RECORDING ? volume : LOADING_LEVEL
      return <AudioVisualizer {...VOICE_CENTER_VISUALIZER_COMPACT_PRESET} height={20} barColor="white" volume={level} />
    }
    case DictationState.TRANSCRIBING:
      return <LoaderCircle size={SIZE} className="animate-spin text-warning" />
    case DictationState.AI_PROCESSING:
      return (
        <Beating seconds={1.2} scale={1.15} opacity={0.7}>
          <Sparkles size={SIZE} className="text-primary" />
        </Beating>
      )
    case DictationState.TYPING:
      return <Pencil size={SIZE} className="dictation-typing text-info" />
    // Of all the signs, only this one takes a click. The tick of the closing stage is a plain
    // icon.
    case DictationState.COMPLETED:
      return (
        <m.button
          type="button"
          aria-label={t(I18nKey.common.close)}
          className="text-success"
          initial={{ scale: 0.8, opacity: 0 }}
          animate={{ scale: 1, opacity: 1 }}
          whileHover={{ scale: 1.1 }}
          whileTap={{ scale: 0.95 }}
          onClick={onClose}
        >
          <CircleCheck size={SIZE} />
        </m.button>
      )
    // Cancelled and failed dictations both end in this stage, and only the error text tells them
    // apart.
    case DictationState.CLOSING:
      // A tick would call a failure a success.
      if (errorMessage) return <TriangleAlert size={SIZE} className="text-destructive" />
      return (
        <Beating seconds={0.5} opacity={0.3}>
          <CircleCheck size={SIZE} className="text-success" />
        </Beating>
      )
    // A stage without a case of its own ends up here.
    default:
      return <Mic size={SIZE} className="text-muted-foreground" />
  }
}

/** While the engine loads and while somebody speaks, the same bars show. */
const signOf = (stage: DictationState) =>
  stage === DictationState.INITIALIZING || stage === DictationState.LOADING ? DictationState.RECORDING : stage

/**
 * The key decides when a sign is exchanged. Going from loading to recording keeps the same key, so
 * the bars stay mounted and only their level changes. With mode "wait" the old sign fades out for
 * 0.15 seconds before the new one comes in, and until then data-stage still gives the old stage.
 * The first sign appears without a fade of this element.
 */
export const BatchDictationStatusHeader = ({ stage, onClose }: BatchDictationStatusHeaderProps) => (
  <AnimatePresence mode="wait" initial={false}>
    <m.div
      key={signOf(stage)}
      data-testid="dictation-sign"
      data-stage={stage}
      className="grid place-items-center"
      initial={{ opacity: 0 }}
      animate={{ opacity: 1 }}
      exit={{ opacity: 0 }}
      transition={{ duration: 0.15 }}
    >
      <Sign stage={stage} onClose={onClose} />
    </m.div>
  </AnimatePresence>
)

/** The pill: one sign for the stage of the dictation. */
export function BatchDictationApp() {
  const { dictationUiState: stage } = useDictationRuntimeData()
  const { setWindowClosing } = useDictationRuntimeActions()
  const { contentWidth, contentHeight, padding } = DICTATION_BATCH_WINDOW
  return (
    <div style={{ padding }}>
      <div
        data-window-shape
        className="grid place-items-center rounded-xl bg-popover inset-ring inset-ring-white/15"
        style={{ width: contentWidth, height: contentHeight }}
      >
        <m.div initial={{ scale: 0.95, opacity: 0 }} animate={{ scale: 1, opacity: 1 }} transition={{ duration: 0.2 }}>
          <BatchDictationStatusHeader stage={stage} onClose={() => setWindowClosing(true)} />
        </m.div>
      </div>
    </div>
  )
}
