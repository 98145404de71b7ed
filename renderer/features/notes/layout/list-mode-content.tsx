/*
 * Puts the transcript beside a slim rail; `min-w-0` lets the transcript shrink below the width of
 * its content.
 */
import { NoteSideMiniRail, type NoteSideMiniRailProps } from '../side-panel/note-side-mini-rail'
import { Transcription } from './transcription'

export function ListModeContent(props: NoteSideMiniRailProps) {
  return (
    <div className="flex size-full">
      <div className="min-w-0 flex-1">
        <Transcription />
      </div>
      <NoteSideMiniRail {...props} />
    </div>
  )
}
