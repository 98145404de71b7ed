/*
 * Checks which side tab the notes page shows as the side is opened and closed, the note goes away
 * and comes back, and a screen asks for a tab through the navigation state. The steps build on
 * each other, so their order matters.
 */
import '@renderer/testing/texts'
import { ROUTER_PATH } from '@renderer/config/router-path'
import { useAnimationStore } from '@renderer/store/animation.store'
import { useMediaStore } from '@renderer/store/media.store'
import { installBridge } from '@renderer/testing/bridge'
import { aMedia } from '@renderer/testing/records'
import { TranscriptionSideType } from '@shared/types/enums'
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { navigate } from 'wouter/use-browser-location'
import { NotePage } from './notes-page'

vi.mock('./header/note-header', () => ({ NoteHeader: () => null }))
vi.mock('./layout/transcription', () => ({ Transcription: () => null }))
vi.mock('./list/note-list', () => ({ NoteList: () => null }))

/**
 * Throws unless exactly one tab is selected, so it also proves that the side is open.
 */
const shownTab = () => screen.getByRole('tab', { selected: true }).textContent

test('the tab that a screen asks for shows once, and then the one that the user chooses', async () => {
  installBridge({ 'note.getByMediaId': () => ({ content: '' }) })
  const media = aMedia(1)
  const { setMediaListState } = useAnimationStore.getState().actions
  const openNote = () => navigate(ROUTER_PATH.Media, { state: { noteSideType: TranscriptionSideType.Note } })
  useMediaStore.setState({ media })
  openNote()
  render(<NotePage />)
  act(() => setMediaListState())
  expect(shownTab()).toBe('Note')

  fireEvent.click(screen.getByRole('tab', { name: 'Assistant' }))
  act(() => setMediaListState())
  // It fades out.
  await waitFor(() => expect(screen.queryByRole('tab')).toBeNull())
  // The navigation state still names the note tab, but it has been used up and must not override
  // the user's choice.
  act(() => setMediaListState())
  expect(shownTab()).toBe('Assistant')

  // As in a space without notes.
  act(() => useMediaStore.setState({ media: null }))
  act(() => useMediaStore.setState({ media }))
  expect(shownTab()).toBe('Assistant')

  // The same request made again counts as a new one and wins over the chosen tab.
  act(openNote)
  expect(shownTab()).toBe('Note')
})
