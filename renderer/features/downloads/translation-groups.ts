import type { DownloadHistoryEntry } from '@renderer/store/download/task'
import type { DownloadData, DownloadProgressEntry } from '@renderer/store/download.store'
import { OpusMTCommonFiles, parseModelKey } from '@shared/translation/opus-mt'

// A translation model comes as seven files, tagged "<model>-<type>-<suffix>", and is shown as one download.

/** Each file's share of the whole, in percent. */
const WEIGHTS = new Map([
  ['decoder', 47.5],
  ['encoder', 47.5],
  ...Object.values(OpusMTCommonFiles).map((name): [string, number] => [name, 1]),
])

const EXPECTED_SUFFIXES = [...WEIGHTS.keys()]

type Snapshot = Record<string, DownloadProgressEntry | number>

export interface OpusMTGroup {
  groupKey: string
  name: string
  /** Of the files that are running. */
  tags: string[]
  weightedProgress: number
  status: 'completed' | 'downloading' | 'pending'
  canCancel: boolean
}

export const expectedTagsOf = (groupKey: string) => EXPECTED_SUFFIXES.map((suffix) => `${groupKey}-${suffix}`)

function parseModelType(groupKey: string): { model: string; type: string } {
  const dash = groupKey.lastIndexOf('-')
  return dash < 0 ? { model: groupKey, type: '' } : { model: groupKey.slice(0, dash), type: groupKey.slice(dash + 1) }
}

/** By group key, in the order of each group's first item. A tag without a dash belongs to no group. */
export function groupByModel<Item>(items: Item[], tagOf: (item: Item) => string): [string, Item[]][] {
  const groups = new Map<string, Item[]>()
  for (const item of items) {
    const dash = tagOf(item).lastIndexOf('-')
    const key = tagOf(item).slice(0, dash)
    if (dash >= 0) groups.set(key, [...(groups.get(key) ?? []), item])
  }
  return [...groups]
}

/** A file that has ended is no longer in `progress`, so the history speaks for it. */
export function buildDownloadProgressSnapshot(
  tags: string[],
  progress: DownloadData['progress'],
  history: DownloadHistoryEntry[],
): Snapshot {
  const latest = (tag: string) => progress[tag] ?? history.findLast(({ task }) => task.tag === tag)?.progress ?? 0
  return Object.fromEntries(tags.map((tag) => [tag, latest(tag)]))
}

const percentageOf = (value: Snapshot[string] = 0) => (typeof value === 'number' ? value : value.percentage)

export function calculateOpusMTWeightedProgress(model: string, type: string, tags: string[], snapshot: Snapshot) {
  const weightOf = (tag: string) => WEIGHTS.get(tag.replace(`${model}-${type}-`, '')) ?? 0
  return Math.round(tags.reduce((sum, tag) => sum + (weightOf(tag) * percentageOf(snapshot[tag])) / 100, 0))
}

export const meanOverFiles = (percentages: number[]) =>
  Math.round(percentages.reduce((sum, value) => sum + value, 0) / EXPECTED_SUFFIXES.length)

export function calculateOpusMTGroup(
  groupKey: string,
  tags: string[],
  progress: DownloadData['progress'],
  cancelIdMap: DownloadData['cancelIdMap'],
  history: DownloadHistoryEntry[],
  /** Those of the tags that have not begun. */
  waitingTags: string[] = [],
): OpusMTGroup {
  const expected = expectedTagsOf(groupKey)
  const snapshot = buildDownloadProgressSnapshot(expected, progress, history)
  const { model, type } = parseModelType(groupKey)
  const weightedProgress = parseModelKey(`${model}|${type}`)
    ? calculateOpusMTWeightedProgress(model, type, expected, snapshot)
    : meanOverFiles(Object.values(snapshot).map(percentageOf))
  const isComplete = weightedProgress >= 100
  return {
    groupKey,
    name: groupKey,
    tags,
    weightedProgress,
    status: isComplete ? 'completed' : waitingTags.length === tags.length ? 'pending' : 'downloading',
    canCancel: !isComplete && expected.some((tag) => cancelIdMap[tag] !== undefined || waitingTags.includes(tag)),
  }
}
