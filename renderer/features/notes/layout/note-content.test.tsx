/*
 * Checks that a tab requested through the navigation state is applied once and does not override a
 * later choice by the user. The transcript is mocked away, which leaves the side panel and its
 * tabs.
 */
import '@renderer/testing/texts'
import { ROUTER_PATH } from '@renderer/config/router-path'
import { TranscriptionSideType } from '@shared/types/enums'
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { navigate } from 'wouter/use-browser-location'
import { NoteContent } from './note-content'

vi.mock('./transcription', () => ({ Transcription: () => null }))

const shownTab = () => screen.getByRole('tab', { selected: true }).textContent

test('the tab that a screen asks for shows once, and then the one that the user chooses', async () => {
  const content = (isListMode: boolean) => (
    <NoteContent isListMode={isListMode} shouldAnimate={false} onOpenNoteSide={() => {}} />
  )
  const openNote = () => navigate(ROUTER_PATH.Media, { state: { noteSideType: TranscriptionSideType.Note } })
  openNote()
  const { rerender } = render(content(false))
  expect(shownTab()).toBe('Note')

  fireEvent.click(screen.getByRole('tab', { name: 'Assistant' }))
  // The list layout has no tabs, so the side panel is really gone before it is mounted again.
  rerender(content(true))
  // It fades out.
  await waitFor(() => expect(screen.queryByRole('tab')).toBeNull())
  rerender(content(false))
  expect(shownTab()).toBe('Assistant')

  // The same state is sent a second time, and must count as a new request.
  act(openNote)
  expect(shownTab()).toBe('Note')
})
