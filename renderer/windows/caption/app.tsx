/*
 * Lays out the caption window: the transcription fills it and the controls float above. A single
 * view model drives the whole tree, so the text, the buttons and the open state of the settings
 * come from the same store data. While the settings are open, a layer that cannot be dragged lies
 * over the text and under the controls, and pressing it closes them.
 */
import { TooltipProvider } from '@renderer/components/overlay/tooltip'
import { useI18n } from '@renderer/components/text/use-i18n'
import { useCaptionStoreActions } from '@renderer/features/live/captions/caption.store'
import { CaptionTranscriptionContent } from '@renderer/features/live/captions/caption-transcription-content'
import { CAPTION_CONTENT_PADDING } from '@renderer/features/live/captions/stage-layout'
import { I18nKey } from '@shared/i18n/keys'
import { CaptionControls } from './caption-controls'
import { useCaptionViewModel } from './use-caption-view-model'

const { top, horizontal, bottom } = CAPTION_CONTENT_PADDING

export function App() {
  const t = useI18n()
  // Called once, here, because the hook also follows the sessions and listens for resizing; a
  // second call would do both twice. The controls therefore get the result as a prop.
  const model = useCaptionViewModel()
  const { setSettingsOpened } = useCaptionStoreActions()
  const { config, stage, viewportSize, isTranslationEnabled } = model
  return (
    <TooltipProvider>
      {/* Any place that is no control moves the window. */}
      <main
        data-dragable
        className="relative size-full overflow-hidden inset-ring inset-ring-white/10"
        style={{ padding: `${top}px ${horizontal}px ${bottom}px` }}
      >
        <CaptionTranscriptionContent
          {...stage}
          config={config}
          placeholder={t(I18nKey.stream.subtitleExamples)}
          viewportSize={viewportSize}
          isTranslationEnabled={isTranslationEnabled}
        />
        {model.settingsOpened && (
          <div data-no-dragable className="absolute inset-0 z-10" onPointerDown={() => setSettingsOpened(false)} />
        )}
        <CaptionControls model={model} />
      </main>
    </TooltipProvider>
  )
}
