/*
 * Lays out a note as a vertical group of panels, with the sizes coming from useSavedSplit. With a
 * picture, the player has a resizable panel above the transcript; without one, the player sits in
 * the transcript's panel and the voice bar closes the column. Exactly one HeaderPlayer is drawn in
 * either case.
 */
import { ResizableHandle, ResizablePanel, ResizablePanelGroup } from '@renderer/components/layout/resizable'
import { useI18n } from '@renderer/components/text/use-i18n'
import { I18nKey } from '@shared/i18n/keys'
import { HeaderPlayer } from '../player/header-player'
import { VoiceBar } from '../player/voice-bar'
import { TranscriptionRender } from '../transcript/transcription-render'
import { useTranscriptionUI } from '../transcript/use-transcription'
import { useSavedSplit } from './use-saved-split'

/**
 * The same ids go to the panels and to useSavedSplit, so a change has to reach both or a saved
 * size would no longer find its panel.
 */
const VIDEO_PANEL = 'transcription-video'
const CONTENT_PANEL = 'transcription-content'
/**
 * Defined once, so each render passes the same array.
 */
const PANELS = [VIDEO_PANEL, CONTENT_PANEL]

/** Picture and transcript start as 40 to 70. */
const VIDEO_SHARE = `${(100 * 40) / (40 + 70)}%`

/** The transcript under its video, or over the voice bar. The rows stay in place when the video comes or goes. */
export function Transcription() {
  const t = useI18n()
  const { isVideoFile, isDisplayVideo } = useTranscriptionUI()
  // Both are needed: a sound file gets no video panel even while the display setting is on.
  const showsVideo = isVideoFile && isDisplayVideo

  return (
    <ResizablePanelGroup orientation="vertical" {...useSavedSplit('transcription', PANELS)}>
      {showsVideo && (
        <>
          <ResizablePanel id={VIDEO_PANEL} defaultSize={VIDEO_SHARE} minSize="20%" maxSize="80%">
            <HeaderPlayer isVideo isDisplayVideo />
          </ResizablePanel>
          <ResizableHandle aria-label={t(I18nKey.transcription.side.resizeVideo)}>
            <span className="-translate-1/2 absolute top-1/2 left-1/2 h-1 w-8 rounded-full bg-input" />
          </ResizableHandle>
        </>
      )}
      <ResizablePanel id={CONTENT_PANEL} className="flex flex-col">
        {!showsVideo && <HeaderPlayer isVideo={isVideoFile} isDisplayVideo={false} />}
        <div className="relative min-h-0 flex-1">
          <TranscriptionRender />
        </div>
        {!showsVideo && <VoiceBar />}
      </ResizablePanel>
    </ResizablePanelGroup>
  )
}
