/*
 * Derives what the benchmark dialog displays from the run's state, the machine and the provider
 * decision. These functions keep no state and change none, so they can be called again at each
 * render. Texts come from the translator that is passed in, and `undefined` tells the dialog that
 * there is nothing to show for that part.
 */
import type { Translate } from '@renderer/components/text/use-i18n'
import type { BenchmarkRunState, BenchmarkStageId } from '@renderer/store/benchmark-run.store'
import type { SystemInfo } from '@renderer/store/devices.store'
import { type BenchmarkProviderDecision, resolveDeviceProfile } from '@shared/benchmark/device-profile'
import { resolveBenchmarkPlatformFlags, toHardwareInput } from '@shared/benchmark/hardware-hints'
import { I18nKey } from '@shared/i18n/keys'
import { formatBenchmarkAudioDuration, getProviderReasonText, resolveBenchmarkDeviceName } from '../advice/views'

const { copy, modal, radial, resultPage, startPage } = I18nKey.performanceBenchmark

/** The percentages of the two benchmark models. */
interface ModelProgress {
  whisper: number
  mlEngine: number
}

/**
 * Undefined before the first stage, between two stages and after the last, so callers need a
 * fallback.
 */
const runningStage = ({ stages }: Pick<BenchmarkRunState, 'stages'>) =>
  stages.find(({ status }) => status === 'running')

/** From 0 to 100. */
export function progressOf(
  run: Pick<BenchmarkRunState, 'step' | 'stages' | 'sampleCounts'>,
  { whisper, mlEngine }: ModelProgress,
): number {
  if (run.step !== 'running') return run.step === 'result' ? 100 : 0
  const { sampleCounts } = run
  // Each stage has its own stretch of the bar. With whisper at 100 and the other model at 40,
  // preparing stands at 15 + 0.15 * 70 = 25.5, and it cannot pass 30. Samples have no known total,
  // so their share is capped: transcribing stops at 60 from the seventh sample on, the second test
  // at 88 from the eighth.
  const progressIn: Record<BenchmarkStageId, number> = {
    check_environment: 10,
    prepare_models: 15 + 0.15 * ((whisper + mlEngine) / 2),
    file_transcribe_test: 35 + Math.min(4 * sampleCounts.whisper, 25),
    sherpa_file_test: 65 + Math.min(3 * sampleCounts['ml-engine'], 23),
    generate_recommendation: 92,
  }
  const stage = runningStage(run)
  if (stage) return progressIn[stage.id]
  // With no stage running, each finished or skipped one counts 20: two give 40, and five are held
  // at 95, because 100 belongs to the result step.
  return Math.min(95, 20 * run.stages.filter(({ status }) => status === 'done' || status === 'skipped').length)
}

export function downloadStatusOf(
  run: Pick<BenchmarkRunState, 'step' | 'stages'>,
  { whisper, mlEngine }: ModelProgress,
  t: Translate,
): { statusText: string } | undefined {
  if (run.step !== 'running' || runningStage(run)?.id !== 'prepare_models') return undefined
  // A model at 0 or 100 is not under way. When both are, whisper's percentage is the one shown.
  const progress = [whisper, mlEngine].find((percentage) => percentage > 0 && percentage < 100)
  return progress === undefined ? undefined : { statusText: t(copy.downloadStatus, { progress }) }
}

/**
 * An error outranks the step, and while running a stage's detail outranks its label.
 */
export function statusLabelOf(run: BenchmarkRunState, summaryLabel: string | undefined, t: Translate): string {
  if (run.error) return run.error
  if (run.step === 'start') return t(startPage.description)
  if (run.step === 'result') return summaryLabel ?? t(resultPage.title)
  const stage = runningStage(run)
  return stage?.detail ?? stage?.label ?? t(radial.runningTitle)
}

export function deviceCardOf(
  machine: SystemInfo | undefined,
  decision: BenchmarkProviderDecision | undefined,
  t: Translate,
) {
  // `||` is deliberate for the processor and graphics names: an empty string, as left by joining
  // no models, must also give way to the placeholder.
  return {
    name: resolveBenchmarkDeviceName(machine, t),
    provider: decision?.provider ?? t(copy.prediction.pending),
    cpu: machine?.cpu.brand || '-',
    gpu: machine?.gpu.model.filter(Boolean).join(' / ') || t(copy.noDedicatedGpu),
    memory: machine ? `${machine.memory} GB` : '-',
    os: machine ? `${machine.os.platform} ${machine.os.release}` : '-',
    providerReason: decision ? getProviderReasonText(decision, t) : t(copy.providerPending),
  }
}

/** What was said beside what was heard. */
export function evidenceOf({ whisperResult, assets, referenceText }: BenchmarkRunState) {
  // The reference text is empty when it could not be read, and a comparison against nothing is not
  // shown.
  if (!whisperResult || !assets?.exists || !referenceText.trim()) return undefined
  return {
    referenceText: referenceText.trim(),
    actualText: whisperResult.text.trim(),
    providerLabel: whisperResult.provider,
    audioDurationLabel: formatBenchmarkAudioDuration(assets.sampleDurationSec || whisperResult.audioSec),
  }
}

/** Only Windows has a choice between Vulkan and CUDA. */
export function cudaRecommendationOf(
  machine: SystemInfo | undefined,
  decision: BenchmarkProviderDecision | undefined,
  t: Translate,
): { buttonLabel: string } | undefined {
  // Judged on the decision handed in, which for a result is the measured one. An unknown machine
  // gets no recommendation.
  if (!machine || decision?.provider !== 'Vulkan') return undefined
  const hasNvidia = [...machine.gpu.vendor, ...machine.gpu.model].some((name) => /nvidia/i.test(name ?? ''))
  const isWindows = resolveBenchmarkPlatformFlags(machine.os.platform).isWindows
  return isWindows && hasNvidia ? { buttonLabel: t(copy.cuda.buttonLabel) } : undefined
}

export function preflightRiskOf(machine: SystemInfo | undefined, t: Translate) {
  if (!machine || resolveDeviceProfile(toHardwareInput(machine)) !== 'virtual_machine') return undefined
  const { title, body, action } = modal.preflightRisk.virtualMachine
  return { title: t(title), description: t(body), confirmLabel: t(action) }
}
