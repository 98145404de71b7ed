import { ResizableHandle, ResizablePanel, ResizablePanelGroup } from '@renderer/components/layout/resizable'
import { useI18n } from '@renderer/components/text/use-i18n'
import { useMediaStore } from '@renderer/store/media.store'
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import { HeaderPlayer } from '../player/header-player'
import { VoiceBar } from '../player/voice-bar'
import { TranscriptionRender } from '../transcript/transcription-render'
import { useTranscriptionUI } from '../transcript/use-transcription'
import { useSavedSplit } from './use-saved-split'

const VIDEO_PANEL = 'transcription-video'
const CONTENT_PANEL = 'transcription-content'
const PANELS = [VIDEO_PANEL, CONTENT_PANEL]

/** Picture and transcript start as 40 to 70. */
const VIDEO_SHARE = `${(100 * 40) / (40 + 70)}%`

/** The transcript under its video, or over the voice bar. The rows stay in place when the video comes or goes. */
export function Transcription() {
  const t = useI18n()
  const { isVideoFile, isDisplayVideo } = useTranscriptionUI()
  const isSearching = useMediaStore(({ search }) => search.searchKeyword !== '')
  const showsVideo = isVideoFile && isDisplayVideo

  return (
    <ResizablePanelGroup orientation="vertical" {...useSavedSplit('transcription', PANELS)}>
      {showsVideo && (
        <>
          <ResizablePanel id={VIDEO_PANEL} defaultSize={VIDEO_SHARE} minSize="20%" maxSize="80%">
            <HeaderPlayer isVideo isDisplayVideo />
          </ResizablePanel>
          <ResizableHandle withHandle aria-label={t(I18nKey.transcription.side.resizeVideo)} />
        </>
      )}
      <ResizablePanel id={CONTENT_PANEL} className="flex flex-col">
        {/* Without a video the search bar hangs over the first rows, and would hide their matches. */}
        <div className={cn('relative min-h-0 flex-1', isSearching && !showsVideo && 'mt-19')}>
          <TranscriptionRender />
        </div>
        {!showsVideo && (
          <>
            <HeaderPlayer isVideo={isVideoFile} isDisplayVideo={false} />
            <VoiceBar />
          </>
        )}
      </ResizablePanel>
    </ResizablePanelGroup>
  )
}
