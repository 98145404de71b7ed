import { ROUTER_PATH } from '@renderer/config/router-path'
import { type AudioFileType, TranscriptionSideType } from '@shared/types/enums'

type NoteFilter = AudioFileType | 'all'

export interface OpenExportedNoteParams {
  mediaId: number
  filteredType?: NoteFilter
  focusNoteSide?: boolean
  /** Left out, the note panel opens; present but empty, no panel is asked for. */
  noteSideType?: TranscriptionSideType | null | undefined
  mediaActions: { includeType(type: NoteFilter): void; loadList(mediaId: number): Promise<unknown> }
  animationActions: { focusNoteSide(): void }
  navigate(path: string, options?: { state: { noteSideType: TranscriptionSideType } }): unknown
}

/** Shows a note that was just added to the library. */
export async function openExportedNote(params: OpenExportedNoteParams): Promise<void> {
  const noteSideType = 'noteSideType' in params ? params.noteSideType : TranscriptionSideType.Note
  params.mediaActions.includeType(params.filteredType ?? 'all')
  if (params.focusNoteSide) params.animationActions.focusNoteSide()
  await params.mediaActions.loadList(params.mediaId)
  await params.navigate(ROUTER_PATH.Media, noteSideType ? { state: { noteSideType } } : undefined)
}
