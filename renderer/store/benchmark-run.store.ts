import type { BenchmarkProviderDecision } from '@shared/benchmark/device-profile'
import type { BenchmarkReport } from '@shared/benchmark/report'
import type { BenchmarkAssetsInfo, BenchmarkSampleEvent, WhisperRunResult } from '@shared/benchmark/runs'
import { create } from 'zustand'
import type { SystemInfo } from './devices.store'

export type BenchmarkStageId =
  'check_environment' | 'prepare_models' | 'file_transcribe_test' | 'sherpa_file_test' | 'generate_recommendation'

export interface BenchmarkStage {
  id: BenchmarkStageId
  label: string
  status: 'pending' | 'running' | 'done' | 'skipped' | 'error'
  /** What the stage is doing, or why it did not do it. */
  detail?: string
}

export interface BenchmarkRunState {
  /** After a failure it stays "running", with the error, until the user stops or retries. */
  step: 'start' | 'running' | 'result'
  isInitializing: boolean
  assets?: BenchmarkAssetsInfo
  providerDecision?: BenchmarkProviderDecision
  /** The run that stands for the machine so far. */
  whisperResult?: WhisperRunResult
  error?: string
  referenceText: string
  stages: BenchmarkStage[]
  sampleCounts: Record<BenchmarkSampleEvent['stage'], number>
  currentReport?: BenchmarkReport
  systemInfo?: SystemInfo
  /** While set, the stored report is shown as soon as there is one. */
  isRestorePending: boolean
}

export const NO_SAMPLES = { whisper: 0, 'ml-engine': 0 }

/** The benchmark that is being prepared, run or shown. Its operations are in `features/benchmark/run`. */
export const useBenchmarkRunStore = create<BenchmarkRunState>()(() => ({
  step: 'start',
  isInitializing: false,
  referenceText: '',
  stages: [],
  sampleCounts: NO_SAMPLES,
  isRestorePending: false,
}))
