import { useI18n } from '@renderer/components/text/use-i18n'
import { I18nKey } from '@shared/i18n/keys'
import { TranscriptionSideType } from '@shared/types/enums'
import { NotebookPen, Sparkles } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useHistoryState } from 'wouter/use-browser-location'

export interface SideChoice {
  sideType: TranscriptionSideType
  setSideType: (type: TranscriptionSideType) => void
}

const SIDE_TABS = [
  { value: TranscriptionSideType.AIChat, label: I18nKey.common.aiAssistantShort, Icon: Sparkles },
  { value: TranscriptionSideType.Note, label: I18nKey.transcription.side.note, Icon: NotebookPen },
]

const isOfferedSideType = (type: unknown): type is TranscriptionSideType =>
  SIDE_TABS.some(({ value }) => value === type)

/** The notes page keeps it, also while there is no note to show. */
export function useSideChoice(): SideChoice {
  const [sideType, setSideType] = useState(TranscriptionSideType.AIChat)
  // A screen that opens a note may name the tab to show.
  const routeState = useHistoryState<{ noteSideType?: unknown } | null>()
  useEffect(() => {
    if (isOfferedSideType(routeState?.noteSideType)) setSideType(routeState.noteSideType)
  }, [routeState])
  return { sideType, setSideType }
}

/** The tabs of the side panel, which are also the buttons of its rail. */
export function useTranscriptionSideOptions() {
  const t = useI18n()
  return SIDE_TABS.map((tab) => ({ ...tab, label: t(tab.label) }))
}
