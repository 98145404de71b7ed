import { DictationState } from '@shared/dictation/state'
import { DICTATION_SPOTLIGHT_WINDOW } from '@shared/dictation/window-sizes'
import { AnimatePresence, m } from 'motion/react'
import { useEffect } from 'react'
import { useDictationRuntimeActions, useDictationRuntimeData } from '../runtime.store'
import { SpotlightStatusBar } from './spotlight-status-bar'
import { SpotlightTextArea } from './spotlight-text-area'

const { width, shadowPadding } = DICTATION_SPOTLIGHT_WINDOW
const LOADING_WIDTH = 120
const LOADING_TIMEOUT_MS = 30_000
const SPRING = { type: 'spring', stiffness: 350, damping: 30, mass: 0.8 } as const

/** The bar: the stage of the dictation, and below it the text as it is spoken. */
export function SpotlightDictationApp() {
  const { dictationUiState: stage, volume, transcribeText, errorMessage } = useDictationRuntimeData()
  const { setError, clearError, resetTranscribe, setDictationUiState, cancelDictation } = useDictationRuntimeActions()
  const isLoading = stage === DictationState.INITIALIZING || stage === DictationState.LOADING

  useEffect(() => {
    if (!isLoading) return
    const timer = setTimeout(() => {
      setError('Loading timeout')
      setDictationUiState(DictationState.CLOSING)
    }, LOADING_TIMEOUT_MS)
    return () => clearTimeout(timer)
  }, [isLoading, setError, setDictationUiState])

  function retry() {
    clearError()
    resetTranscribe()
    setDictationUiState(DictationState.LOADING)
  }

  return (
    <div className="flex justify-center" style={{ padding: shadowPadding }}>
      {/* Its edges do not move: where the window has to be cut to them, each step would flicker. */}
      <div
        data-window-shape
        data-testid="spotlight-dictation-container"
        className="relative overflow-hidden rounded-xl bg-popover text-white"
        style={{ width: isLoading ? LOADING_WIDTH : width }}
      >
        <m.div
          initial={{ opacity: 0, y: -20, scale: 0.97 }}
          animate={{ opacity: 1, y: 0, scale: 1 }}
          transition={SPRING}
        >
          <SpotlightStatusBar
            stage={stage}
            volume={volume}
            errorMessage={errorMessage}
            // A failure leaves the bar as it is: the dictation has its own ways to tell.
            onStop={() => void cancelDictation().catch(() => {})}
            onRetry={retry}
            onClose={resetTranscribe}
          />
          <AnimatePresence>
            {!isLoading && transcribeText && <SpotlightTextArea text={transcribeText} />}
          </AnimatePresence>
        </m.div>
        <span aria-hidden className="pointer-events-none absolute inset-0 rounded-xl inset-ring inset-ring-white/15" />
      </div>
    </div>
  )
}
