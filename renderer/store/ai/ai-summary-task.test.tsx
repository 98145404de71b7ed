/*
 * Checks how an answer is shortened and how a summary task runs from its switch to the stored
 * result, with a mocked provider and a bridge that records calls. The second test depends on its
 * order: the task is refused while the switch is off, then switched on, asked and stored.
 */
import '@renderer/testing/texts'
import type { AiServiceAbstract } from '@renderer/services/ai/provider'
import { AiServiceProvider } from '@renderer/services/ai/registry'
import { installBridge } from '@renderer/testing/bridge'
import { aMedia, aRun } from '@renderer/testing/records'
import { beforeEach, expect, test, vi } from 'vitest'
import { AiTaskType, useAiStore } from '../ai.store'
import { AiSummaryTask, shorten } from './ai-summary-task'

const simpleChat = vi.fn<AiServiceAbstract['simpleChat']>()
const bridge = installBridge({
  'media.getOne': (id: number) =>
    aMedia(id, { summary: '' }, aRun(id, { transcripts: [{ text: ' Hello ' }] as never })),
  'media.updateSummaryDirect': () => {},
})

beforeEach(() => {
  AiServiceProvider.shared.provider = { simpleChat } as unknown as AiServiceAbstract
})

// The second row is cut at the space at index 18, which lies past 16. In the last row the only
// space is at index 3, so the text is cut hard at 20.
test.each([
  ['exactly twenty chars', 'exactly twenty chars'],
  ['a summary of words that goes on', 'a summary of words'],
  ['averylongwordthatneverends', 'averylongwordthatnev'],
  ['one averylongwordthatneverends', 'one averylongwordtha'],
])('%j is cut to %j', (answer, summary) => {
  expect(shorten(answer)).toBe(summary)
})

test('a summary is made only when the task is switched on, and without the reasoning', async () => {
  expect(await AiSummaryTask.shared.runTask(1)).toMatchObject({ success: false })
  expect(simpleChat).not.toHaveBeenCalled()
  useAiStore.getState().actions.setAiTask(AiTaskType.AutoSummary, { enabled: true })
  simpleChat.mockResolvedValueOnce('<think>short!</think>A greeting')
  expect(await AiSummaryTask.shared.runTask(1)).toEqual({ success: true, result: 'A greeting' })
  // The s flag lets the dot cross line breaks in the prompt; the ending shows that ' Hello ' was
  // trimmed.
  expect(simpleChat.mock.lastCall?.[0][0]?.content).toMatch(/at most 20 characters.*\n\nHello$/s)
  expect(bridge.callsTo('media.updateSummaryDirect')).toEqual([[1, 'A greeting']])
})
