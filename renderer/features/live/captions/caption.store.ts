/*
 * Keeps the state of the caption window and the actions that change it. A session's words arrive
 * either as snapshots, segments and translations of a scope, or piece by piece as payloads and
 * translation items, which go through addPayload and translate. Both ways fill the same list of
 * finished lines, and a preview holds the words not yet finished. The settings are normalised at
 * each change and again when they are loaded, while the session data is never saved.
 */
import { savedAs } from '@renderer/store/persistence'
import type { RealtimeSessionContentSnapshot, RealtimeSessionStatus } from '@shared/live/session-content'
import type { RealtimeData } from '@shared/live/stream-group'
import type { LiveScope } from '@shared/types/live-scope'
import type { Segment } from '@shared/types/segment'
import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { useShallow } from 'zustand/react/shallow'
import { type CaptionConfig, DEFAULT_CAPTION_CONFIG, normalizeCaptionConfig } from './caption-config'
import {
  buildCaptionLinesFromSnapshot,
  type CaptionLine,
  type CaptionSource,
  createCaptionLineFromSegment,
  newest,
  translationOf,
  withoutTranslation,
  withTranslation,
} from './caption-lines'

type CaptionSessionStatus = 'idle' | 'running' | 'paused' | 'error' | 'closed'

/** The whole system has a window of its own. */
export type CaptionScope = Exclude<LiveScope, 'global'>

interface SessionData {
  /** Oldest first. */
  finalLines: CaptionLine[]
  previewLine: string
  sessionStatus: CaptionSessionStatus
  activeSessionScope: CaptionScope | null
  isTranslationEnabled: boolean
}

interface CaptionData extends SessionData {
  config: CaptionConfig
  settingsOpened: boolean
  /** Of the window's content, in pixels. */
  windowSize: { width: number; height: number }
}

interface TranslationItem {
  id?: string
  text?: string
  translation?: string
}

type SetCaptionData = (change: Partial<CaptionData> | ((data: CaptionData) => Partial<CaptionData>)) => void

/**
 * Serves as the initial state, as the reset in clearAuthorityState and, through its keys, as the
 * list of what is not saved. A field added to SessionData therefore gets all three.
 */
const NO_SESSION: SessionData = {
  finalLines: [],
  previewLine: '',
  sessionStatus: 'idle',
  activeSessionScope: null,
  isTranslationEnabled: false,
}

/**
 * The captions know no state of stopping, so such a session counts as running until its status
 * changes again.
 */
const toCaptionSessionStatus = (status: RealtimeSessionStatus): CaptionSessionStatus =>
  status === 'stopping' ? 'running' : status

function addPayload(data: CaptionData, { text = '', isNew, commitId }: Partial<RealtimeData>, source: CaptionSource) {
  const { finalLines, isTranslationEnabled } = data
  const incoming = text.trim()
  // An empty preview means that nothing is being said, so the old one goes. An empty finished text
  // changes nothing.
  if (!incoming) return isNew ? {} : { previewLine: '' }
  // Has to come before the check of isNew, as a repeat of the last line may arrive as a preview
  // too. Only the last line is compared: "yes", "no", "yes" gives three lines.
  if (incoming === finalLines.at(-1)?.text.trim()) return { previewLine: '' }
  if (!isNew) return { previewLine: incoming }
  // The time is part of the id because the count starts again once the lines are cleared. The
  // made-up id is not stored as commitId, so translate can find such a line only by its text.
  const id = commitId || `${Date.now()}-${finalLines.length + 1}`
  const line: CaptionLine = { id, commitId, text: incoming, isTranslationPending: isTranslationEnabled, source }
  return { finalLines: newest([...finalLines, line]), previewLine: '' }
}

/** Only the newest line that fits is considered. One that is named by its id is never looked up by its text. */
function translate(lines: CaptionLine[], { id, text, translation }: TranslationItem): CaptionLine[] {
  const wanted = text?.trim()
  if (!translation || !(id || wanted)) return lines
  // Where nothing matches the index is -1, which no line has, so all lines stay as they are. Where
  // two lines read "Yes", the later one gets the translation.
  const at = lines.findLastIndex((line) => (id ? line.commitId === id : line.text.trim() === wanted))
  return lines.map((line, index) => (index === at ? withTranslation(line, translation) : line))
}

function captionActions(set: SetCaptionData) {
  return {
    setPreviewLine: (previewLine: string) => set({ previewLine }),
    setAuthoritySnapshot: (scope: CaptionScope, snapshot: RealtimeSessionContentSnapshot) =>
      set({
        activeSessionScope: scope,
        sessionStatus: toCaptionSessionStatus(snapshot.status),
        isTranslationEnabled: snapshot.translationEnabled,
        previewLine: snapshot.previewText,
        finalLines: buildCaptionLinesFromSnapshot(scope, snapshot),
      }),
    applyAuthoritySegments: (scope: CaptionScope, segments: Segment[], translations: Record<string, string> = {}) =>
      set(({ finalLines, isTranslationEnabled }) => {
        // Returning no change also keeps the scope, so an empty batch from one source does not
        // take the window away from another.
        if (segments.length === 0) return {}
        const added = segments.map((segment) => {
          const translation = translationOf(translations, segment.id)
          // A line waits only if translation is on and the batch brought no translation for it.
          const isPending = isTranslationEnabled && translation === undefined
          return createCaptionLineFromSegment(segment, scope, translation, isPending)
        })
        // The preview goes in the same step as the finished lines arrive, so the same words are
        // not shown twice in between.
        return { activeSessionScope: scope, previewLine: '', finalLines: newest([...finalLines, ...added]) }
      }),
    applyAuthorityTranslations: (translations: Record<string, string>) =>
      set(({ finalLines }) => ({
        finalLines: finalLines.map((line) => {
          // Lines are looked up by commitId and not by id, since the id may have been made up
          // here.
          const translation = translationOf(translations, line.commitId)
          return translation ? withTranslation(line, translation) : line
        }),
      })),
    applyRealtimePayload: (payload: Partial<RealtimeData>, source: CaptionSource) =>
      set((data) => addPayload(data, payload, source)),
    // The items are applied one after another, each to the result of the one before.
    applyTranslation: (items: TranslationItem[]) =>
      set(({ finalLines }) => ({ finalLines: items.reduce(translate, finalLines) })),
    // Takes away the words only. Scope, status and the translation switch stay, unlike in
    // clearAuthorityState.
    clearTranscription: () => set({ finalLines: [], previewLine: '' }),
    clearAuthorityState: () => set(NO_SESSION),
    // Switching off removes translations and waiting marks from all lines. Switching on leaves
    // existing lines untouched, so only lines added later wait for a translation.
    setTranslationEnabled: (isTranslationEnabled: boolean) =>
      set(({ finalLines }) => ({
        isTranslationEnabled,
        finalLines: isTranslationEnabled ? finalLines : finalLines.map((line) => withoutTranslation(line, false)),
      })),
    // With translation on, the lines go back to waiting; with it off, they are left without any
    // mark.
    clearTranslations: () =>
      set(({ finalLines, isTranslationEnabled }) => ({
        finalLines: finalLines.map((line) => withoutTranslation(line, isTranslationEnabled)),
      })),
    setSettingsOpened: (settingsOpened: boolean) => set({ settingsOpened }),
    toggleSettings: () => set(({ settingsOpened }) => ({ settingsOpened: !settingsOpened })),
    // The whole configuration is normalised, not just the change, so each stored value has been
    // through the same limits.
    updateConfig: (change: Partial<CaptionConfig>) =>
      set(({ config }) => ({ config: normalizeCaptionConfig({ ...config, ...change }) })),
    resetConfig: () => set({ config: normalizeCaptionConfig() }),
    setWindowSize: (width: number, height: number) => set({ windowSize: { width, height } }),
  }
}

type CaptionStore = CaptionData & { actions: ReturnType<typeof captionActions> }

/** All that the caption window shows. Only its settings outlive it. */
export const useCaptionStore = create<CaptionStore>()(
  persist(
    (set) => ({
      ...NO_SESSION,
      config: DEFAULT_CAPTION_CONFIG,
      settingsOpened: false,
      windowSize: { width: 900, height: 180 },
      actions: captionActions(set),
    }),
    savedAs<CaptionStore>('caption-window-storage', {
      transient: [...(Object.keys(NO_SESSION) as (keyof SessionData)[]), 'settingsOpened', 'windowSize'],
      // Saved settings may be damaged or incomplete, so they pass the same normalisation before
      // they are used.
      repair: ({ config }) => ({ config: normalizeCaptionConfig(config) }),
    }),
  ),
)

/**
 * The selector builds a new object at each call. useShallow hands back the former one while its
 * fields are equal; without it the component could render again without end.
 */
export const useCaptionStoreData = () => useCaptionStore(useShallow(({ actions, ...data }) => data))
/**
 * The actions are made once with the store, so a component that uses only this hook does not
 * render again when the data changes.
 */
export const useCaptionStoreActions = () => useCaptionStore((store) => store.actions)
