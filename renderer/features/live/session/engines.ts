import { ipcAction } from '@renderer/ipc/action'
import { realtimeConfigScopes } from '@renderer/store/live/config-scopes'
import { useSpaceStore } from '@renderer/store/space.store'
import { LIVE_CHANNELS, type LiveChannels } from '@shared/live/live-channels'
import type { LiveNote } from '@shared/live/stream-group'
import type { LiveScope } from '@shared/types/live-scope'
import type { SaveInfo } from '@shared/types/recording'
import type { RealtimeParams } from '@shared/types/whisper'

const GROUPS = {
  microphone: { sherpa: ipcAction.sherpaRealtimeMicrophone, whisper: ipcAction.whisperMicrophone },
  app: { sherpa: ipcAction.sherpaRealtimeApp, whisper: ipcAction.whisperRealtimeApp },
  global: { sherpa: ipcAction.sherpaGlobalRealtime, whisper: ipcAction.whisperGlobalRealtime },
}

type Group = (typeof GROUPS)[LiveScope]['sherpa' | 'whisper']

/** One engine with all that a session on it needs to know. */
export interface LiveEngine {
  name: 'sherpa' | 'whisper'
  model: string
  channels: LiveChannels
  /** Pages and the main process share one session for each group. */
  group: Omit<Group, 'start'>
  /** With the settings of this moment. Answers nothing when a session runs already. */
  start(saveInfo: SaveInfo): ReturnType<Group['start']>
}

interface ModelChoice {
  model: string
  /** It runs on the ML engine, not on whisper. */
  isAsrModel: boolean
}

/** The main process makes the note when the session ends, also if this page has gone by then. */
function describeNote(scope: LiveScope, isAsrModel: boolean): LiveNote {
  const { store, snapshots } = realtimeConfigScopes[scope]
  const { currentSherpaPreset, currentWhisperPreset } = store.getState()
  return {
    params: (isAsrModel ? snapshots.getSherpaParams() : snapshots.getWhisperParams()) as RealtimeParams,
    realtimePreset: isAsrModel ? currentSherpaPreset : currentWhisperPreset,
    spaceId: useSpaceStore.getState().actions.getCurrentSpaceId(),
  }
}

export function chooseLiveEngine(scope: LiveScope, choice: ModelChoice): LiveEngine {
  const { getSherpaParams, getWhisperParams, getRealtimeConfig } = realtimeConfigScopes[scope].snapshots
  const note = describeNote(scope, choice.isAsrModel)
  if (choice.isAsrModel) {
    const { sherpaOnnxModel, language, advances } = getSherpaParams()
    const model = sherpaOnnxModel || choice.model
    const group = GROUPS[scope].sherpa
    const { voiceEnhance } = advances
    const request = { model, language, realtime: getRealtimeConfig(), voiceEnhance, note }
    const channels = LIVE_CHANNELS[scope]
    return { name: 'sherpa', model, channels, group, start: (saveInfo) => group.start(request, saveInfo) }
  }
  const params = getWhisperParams()
  const group = GROUPS[scope].whisper
  const channels = LIVE_CHANNELS[scope === 'microphone' ? 'whisperMicrophone' : scope]
  return {
    name: 'whisper',
    model: params.model,
    channels,
    group,
    start: (saveInfo) => group.start({ params, note }, saveInfo),
  }
}
