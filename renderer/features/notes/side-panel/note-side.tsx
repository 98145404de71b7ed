/*
 * Lays out the side panel as tabs for the AI chat and the note, with the choice held by the
 * caller. The tab buttons come from the shared options, but the contents are written out here and
 * matched by value, so a new option needs a content of its own. Both contents stay mounted while
 * hidden, so switching tabs does not discard the note's editor and its undo history.
 */
import { Tabs, TabsContent, TabsList, TabsTrigger } from '@renderer/components/layout/tabs'
import { NOTE_SIDE_ID } from '@renderer/store/media/media-data'
import { TranscriptionSideType } from '@shared/types/enums'
import { Note } from './note'
import { NoteAIChat } from './note-ai-chat'
import { type SideChoice, useTranscriptionSideOptions } from './side-options'

export function NoteSide({ sideType, setSideType }: SideChoice) {
  return (
    <Tabs
      id={NOTE_SIDE_ID}
      value={sideType}
      onValueChange={(type) => setSideType(type)}
      className="flex size-full flex-col"
    >
      <TabsList className="shrink-0 px-4">
        {useTranscriptionSideOptions().map(({ value, label, Icon }) => (
          <TabsTrigger key={value} value={value} className="-outline-offset-2">
            <Icon size={14} />
            {label}
          </TabsTrigger>
        ))}
      </TabsList>
      <TabsContent
        keepMounted
        value={TranscriptionSideType.AIChat}
        tabIndex={-1}
        className="flex min-h-0 flex-1 flex-col"
      >
        <NoteAIChat />
      </TabsContent>
      <TabsContent keepMounted value={TranscriptionSideType.Note} tabIndex={-1} className="min-h-0 flex-1">
        <Note />
      </TabsContent>
    </Tabs>
  )
}
