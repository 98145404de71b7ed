/*
 * Checks the transcript dialog from the outside, and then the helpers around it. `open` builds the
 * content, the copy text and the export segments from one list of texts, as an owner of the dialog
 * would. The dialog tests work through buttons and the switch, and read what was copied from the
 * bridge double. The remaining tests call the closing hook, the language label and the summary
 * builders directly.
 */
import '@renderer/testing/texts'
import { i18nT } from '@renderer/components/text/use-i18n'
import { initConfig } from '@renderer/config/config'
import { installBridge } from '@renderer/testing/bridge'
import { defaultWhisperParams } from '@shared/constants/transcribe/whisper-params'
import { type TranscribeParams, WhisperParamsVersion } from '@shared/types/whisper'
import { act, render, renderHook, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { expect, onTestFinished, test, vi } from 'vitest'
import { MODAL_CLOSE_ANIMATION_MS, useKeptWhileClosing } from './close-animation'
import {
  buildLinkTranscriptSummaryItems,
  buildRunHistoryTranscriptSummaryItems,
  buildWatchTranscriptSummaryItems,
  formatLanguageLabel,
  type SummaryItem,
} from './summary-items'
import { buildTranscriptContent, buildTranscriptText } from './transcript-content'
import { TranscriptDetailModal } from './transcript-detail-modal'

function open(texts: string[], lines: (string | null)[]) {
  // Times are in hundredths of a second: 6230 is 62.3 seconds, so the first row reads 00:00:00.0 -
  // 00:01:02.3.
  const segments = texts.map((text, index) => ({ text, start: index * 6230, stop: (index + 1) * 6230 }))
  render(
    <TranscriptDetailModal
      opened
      onClose={() => {}}
      content={buildTranscriptContent('Transcript', segments, 'Nothing here')}
      copyAction={{ text: buildTranscriptText(segments) }}
      exportFileAction={{ segments }}
      translation={{ segments: lines }}
    />,
  )
}

const button = (name: string) => screen.getByRole<HTMLButtonElement>('button', { name })

test('the translation switch decides what is shown, copied and offered for export', async () => {
  const bridge = installBridge({ 'utils.clipboard': () => {} })
  await initConfig()
  // The lines pair with the texts by index. The empty second text still has a translation, and the
  // third has none, so both kinds of gap are covered.
  open([' Hello', '', 'Bye'], ['Hola', 'Vacío', null])
  expect(await screen.findByText('00:00:00.0 - 00:01:02.3')).toBeTruthy()
  expect(screen.queryByText('Hola')).toBeNull()
  await userEvent.click(button('Copy'))
  await userEvent.click(screen.getByRole('switch'))
  expect(screen.getByText('Hola')).toBeTruthy()
  await userEvent.click(button('Copy'))
  // The first copy, made with the switch off, trims ' Hello' and drops the empty text. The second
  // puts each translation after its text and drops the empty text and the null line.
  expect(bridge.callsTo('utils.clipboard').flat()).toEqual(['Hello\nBye', 'Hello\nHola\nVacío\nBye'])

  await userEvent.click(button('Export…'))
  expect(await screen.findByRole('switch', { name: 'Include the translation', checked: true })).toBeTruthy()
})

test('an empty transcript says so, and offers nothing', async () => {
  // A translation made up of blank and null lines counts as none, so no switch is expected.
  open([], [' ', null])
  expect(await screen.findByText('Nothing here')).toBeTruthy()
  expect([button('Copy').disabled, button('Export…').disabled, screen.queryByRole('switch')]).toEqual([
    true,
    true,
    null,
  ])
})

test('a closing dialog keeps its content until it has faded out', () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const { result, rerender } = renderHook(({ opened, text }) => useKeptWhileClosing(opened, text), {
    initialProps: { opened: true, text: 'shown' },
  })
  rerender({ opened: false, text: 'cleared' })
  // The second render with cleared inputs proves that the first one did not overwrite what was
  // kept.
  rerender({ opened: false, text: 'cleared' })
  expect(result.current).toBe('shown')
  // Advanced inside `act`, so that the state change made by the timer is rendered before the
  // result is read.
  act(() => vi.advanceTimersByTime(MODAL_CLOSE_ANIMATION_MS))
  expect(result.current).toBe('cleared')
})

// The rows cover trimming and cutting off the region (' zh-CN ' becomes 'zh'), ignoring case,
// returning unknown text unchanged, and the placeholder for empty text.
test.each([
  [' zh-CN ', 'Chinese'],
  ['AUTO', i18nT('params.languageAuto')],
  ['not a code', 'not a code'],
  ['', '--'],
])('the language "%s" reads "%s"', (language, label) => {
  expect(formatLanguageLabel(language, 'en', i18nT)).toBe(label)
})

test('a summary has a chip for each value that is known', () => {
  const values = (items: SummaryItem[]) => Object.fromEntries(items.map(({ key, value }) => [key, value]))
  // Both '--' and a blank string mean that a value is unknown, so language and status get no chip.
  // `createdAt` comes out under the key 'time'.
  const run = buildRunHistoryTranscriptSummaryItems({
    language: '--',
    model: ' Tiny ',
    createdAt: 'today',
    status: ' ',
  })
  expect(values(run)).toEqual({ model: 'Tiny', time: 'today' })

  const params = {
    ...defaultWhisperParams,
    version: WhisperParamsVersion.V2,
    engine: 'ml-engine-asr',
    model: 'other',
  } as unknown as TranscribeParams
  // 3725.9 seconds are 1 hour, 2 minutes and 5.9 seconds, and the fraction is dropped. The engine
  // doesn't tell where it runs, so no runtime chip is expected.
  const link = buildLinkTranscriptSummaryItems({ language: 'en', duration: 3725.9, params }, 'de', i18nT)
  expect(values(link)).toEqual({ language: 'Englisch', model: 'other', duration: '01:02:05' })

  const task = { createdAt: '2020-01-01T12:00:00Z', status: 'failed', duration: 0 }
  const stored = JSON.stringify({ ...defaultWhisperParams, language: 'fr', isUseGPU: true })
  const watch = buildWatchTranscriptSummaryItems(task, stored, 'Failed', i18nT)
  expect(values(watch)).toMatchObject({ language: 'French', status: 'Failed', runtime: 'GPU' })
  // On an array `toMatchObject` also compares the length, so exactly two chips remain: unreadable
  // parameters yield no language, model or runtime, and a duration of 0 yields none either.
  // Without a label the raw status is shown, still in red.
  expect(buildWatchTranscriptSummaryItems(task, '{damaged', undefined, i18nT)).toMatchObject([
    { key: 'time' },
    { value: 'failed', valueClassName: 'text-destructive' },
  ])
})
