import { ipcAction } from '@renderer/ipc/action'
import { languagesAfterChange } from '@shared/translation/change-service'
import { OpusMTModelData, OpusMTType, type OpusMtModelInfo } from '@shared/translation/opus-mt'
import {
  createDefaultRuntimeState,
  isRuntimeStateEqual,
  type OpusMtRuntimeState,
} from '@shared/translation/runtime-state'
import { FALLBACK_TRANSLATE_SERVICES, type KeyedService, TranslateService } from '@shared/translation/services'
import { isRecord } from '@shared/utils/is-record'
import { create, type StoreApi } from 'zustand'
import { persist } from 'zustand/middleware'
import { useShallow } from 'zustand/react/shallow'
import { isOneOf, savedAs } from './persistence'
import { jobActions, noJobs, type TranslationJobs, type TranslationJobView } from './translation/job-actions'
import { type KeyFingerprints, readKeyFingerprints, takeKeysOutOf } from './translation/service-keys'
import { useStableSelector } from './use-stable-selector'

export type { TranslationJobView } from './translation/job-actions'

const TIMEOUT_SECONDS = { min: 5, max: 60 }

interface TranslationData extends TranslationJobs {
  translateService: TranslateService
  /** "auto" lets the service detect it. */
  sourceLang: string
  targetLang: string
  /** Whether a run's translation is shown beside its transcript. */
  translationDisplay: boolean
  /** For each request to a service on the network. */
  translationTimeoutSec: number
  keyFingerprints: KeyFingerprints
  yandexFolderId: string
  azureTranslatorRegion: string
  enabledOpusMTModel: boolean
  opusMTModel: OpusMtModelInfo | null
  opusMTModelDownloaded: OpusMtModelInfo[]
  opusMtRuntimeState: OpusMtRuntimeState
  /** From 0 to 100; null while no model is loaded or loading. */
  opusMtModelLoadProgress: number | null
  opusMtModelIsReady: boolean
}

type TranslationStore = TranslationData & { actions: ReturnType<typeof translationActions> }

const defaults: TranslationData = {
  ...noJobs,
  translateService: TranslateService.Google,
  sourceLang: 'auto',
  targetLang: 'en',
  translationDisplay: true,
  translationTimeoutSec: 30,
  keyFingerprints: {},
  yandexFolderId: '',
  azureTranslatorRegion: 'global',
  enabledOpusMTModel: false,
  opusMTModel: null,
  opusMTModelDownloaded: [],
  opusMtRuntimeState: createDefaultRuntimeState(),
  opusMtModelLoadProgress: null,
  opusMtModelIsReady: false,
}

function translationActions(set: StoreApi<TranslationStore>['setState'], get: StoreApi<TranslationStore>['getState']) {
  /** Others stand in for it where a service does not offer it, or a local model brings its own. */
  let chosenTarget = ''

  /** With a model, both change at once: nobody sees the one without the other. */
  function setTranslateService(translateService: TranslateService, opusMTModel = get().opusMTModel): void {
    const { translateService: before, sourceLang, targetLang } = get()
    chosenTarget ||= targetLang
    set({
      translateService,
      opusMTModel,
      ...languagesAfterChange({ sourceLang, targetLang: chosenTarget }, before, translateService),
      ...(translateService === TranslateService.OpusMT && languagesOf(opusMTModel)),
    })
  }

  return {
    ...jobActions(set, get),
    setTranslateService,
    setSourceLang: (sourceLang: string) => set({ sourceLang }),
    setTargetLang(targetLang: string) {
      chosenTarget = targetLang
      set({ targetLang })
    },
    toggleTranslationDisplay: (isShown?: boolean) => set({ translationDisplay: isShown ?? !get().translationDisplay }),
    setTranslationTimeoutSec(seconds: number) {
      const { min, max } = TIMEOUT_SECONDS
      set({ translationTimeoutSec: Math.min(max, Math.max(min, Math.round(seconds))) })
    },
    setYandexFolderId: (yandexFolderId: string) => set({ yandexFolderId }),
    setAzureTranslatorRegion: (region: string) => set({ azureTranslatorRegion: region || 'global' }),

    /** The main process keeps the keys; a page only learns which there are. */
    async reloadServiceKeys() {
      set({ keyFingerprints: await readKeyFingerprints() })
    },
    /** An empty key removes the stored one. */
    async storeServiceKey(service: KeyedService, key: string) {
      await ipcAction.translator.storeServiceKey(service, key)
      set({ keyFingerprints: await readKeyFingerprints() })
    },

    async reloadDownloadedModels(): Promise<OpusMtModelInfo[]> {
      const opusMTModelDownloaded = await ipcAction.translation.readModelFolder()
      set({ opusMTModelDownloaded, opusMTModel: get().opusMTModel ?? opusMTModelDownloaded[0] ?? null })
      return opusMTModelDownloaded
    },
    /** A model brings its languages, once it is the one that translates. */
    setOpusMTModel(opusMTModel: OpusMtModelInfo | null) {
      const isInUse = get().translateService === TranslateService.OpusMT
      set({ opusMTModel, ...(isInUse && languagesOf(opusMTModel)) })
    },
    applyRuntimeState(state: OpusMtRuntimeState) {
      if (isRuntimeStateEqual(state, get().opusMtRuntimeState)) return
      set({
        opusMtRuntimeState: state,
        opusMtModelLoadProgress: state.status === 'idle' || state.status === 'error' ? null : state.progress,
        opusMtModelIsReady: state.status === 'active' || state.status === 'translating',
      })
    },
    setEnabledOpusMTModel(enabledOpusMTModel: boolean) {
      set({ enabledOpusMTModel })
      if (enabledOpusMTModel) return
      set({ opusMTModel: null, opusMtModelLoadProgress: null, opusMtModelIsReady: false })
      // A service on the network stays: no other one may get what was meant for it.
      if (get().translateService !== TranslateService.OpusMT) return
      setTranslateService(FALLBACK_TRANSLATE_SERVICES[0] ?? TranslateService.Google)
    },
  }
}

function languagesOf(model: OpusMtModelInfo | null) {
  const entry = OpusMTModelData.get(model?.model ?? '')
  return entry && { sourceLang: entry.sourceLang, targetLang: entry.targetLang }
}

const isModel = (saved: unknown) =>
  isRecord(saved) && OpusMTModelData.has(String(saved.model)) && isOneOf(OpusMTType)(saved.type)

export const useTranslationStore = create<TranslationStore>()(
  persist(
    (set, get): TranslationStore => ({ ...defaults, actions: translationActions(set, get) }),
    savedAs<TranslationStore>('translation-storage', {
      transient: [
        'activeJobs',
        'jobIdByMediaId',
        'activeTestJobId',
        'keyFingerprints',
        'opusMtRuntimeState',
        'opusMtModelLoadProgress',
        'opusMtModelIsReady',
      ],
      checks: {
        translateService: isOneOf(TranslateService),
        opusMTModel: isModel,
        opusMTModelDownloaded: (saved) => Array.isArray(saved) && saved.every(isModel),
      },
      repair: takeKeysOutOf,
    }),
  ),
)

export const useTranslateDataSelector = () => useTranslationStore(useShallow(({ actions, ...data }) => data))
export const useTranslateActionsSelector = () => useTranslationStore((store) => store.actions)

/** Its lines are not followed, only how it stands. */
const useJob = (find: (jobs: TranslationJobs) => TranslationJobView | undefined) =>
  useStableSelector(
    useTranslationStore,
    find,
    (last, next) =>
      last?.id === next?.id &&
      last?.status === next?.status &&
      last?.progress === next?.progress &&
      last?.acknowledged === next?.acknowledged,
  )

/** The latest job of a media. */
export const useTranslationJobByMediaSelector = (mediaId?: number | null) =>
  useJob(({ activeJobs, jobIdByMediaId }) => activeJobs[jobIdByMediaId[mediaId ?? 0] ?? ''])

/** The latest job of one transcript: others of the same media may be translated beside it. */
export const useTranslationJobByRunSelector = (runId?: number | null) =>
  useJob(({ activeJobs }) => Object.values(activeJobs).findLast(({ runHistoryId }) => runHistoryId === (runId ?? 0)))

export const useActiveTestTranslationJobSelector = () =>
  useTranslationStore(({ activeJobs, activeTestJobId }) => activeJobs[activeTestJobId ?? ''])
