/*
 * Lays out the outcome of a run in two columns, the device and its actions at the left, the
 * measurements and their explanation at the right. ResultPanel hands the same flow object to both,
 * and they read mostly finished labels from it, working out little more than peaks and fallbacks.
 * Recommendation is exported on its own because the modal places it beside the ring. The buttons
 * change nothing here themselves but call back to the modal.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { Card } from '@renderer/components/display/card'
import { ScrollArea } from '@renderer/components/scroll/scroll-area'
import { useI18n } from '@renderer/components/text/use-i18n'
import { I18nKey } from '@shared/i18n/keys'
import { Cpu, RotateCcw } from 'lucide-react'
import type { ReactNode } from 'react'
import type { TrendSeries } from '../advice/views'
import type { BenchmarkFlow } from '../run/use-benchmark-flow'
import { PerformanceBenchmarkTrendChart } from './trend-chart'
import { ValueRows } from './value-rows'

const { copy, evidence, finalResult, labels, metrics, radial, recommendation } = I18nKey.performanceBenchmark

interface ResultActions {
  onRetest: () => unknown
  onOpenCudaSettings: () => unknown
}

interface SectionTitleProps {
  title: string
  description: string
  /**
   * Placed at the right end of the title row, as the retest button is.
   */
  children?: ReactNode
}

const SectionTitle = ({ title, description, children }: SectionTitleProps) => (
  <div className="flex items-start justify-between gap-3">
    <div className="min-w-0">
      <h2 className="font-semibold">{title}</h2>
      <p className="text-muted-foreground text-xs">{description}</p>
    </div>
    {children}
  </div>
)

const MetricCard = ({ label, value }: { label: string; value: string }) => (
  <Card className="bg-muted/50 px-3 py-2">
    <p className="text-muted-foreground text-xs">{label}</p>
    <p className="font-semibold text-lg tabular-nums">{value}</p>
  </Card>
)

/**
 * Renders a dt and a dd, so it has to stand inside a dl, as it does in DeviceColumn. MetricCard
 * uses plain paragraphs and has no such need.
 */
const InfoCard = ({ label, value }: { label: string; value: string }) => (
  <Card className="px-3 py-2">
    <dt className="text-muted-foreground text-xs">{label}</dt>
    <dd className="wrap-anywhere text-sm">{value}</dd>
  </Card>
)

const DetailCard = ({ title, children }: { title: string; children?: ReactNode }) => (
  <Card className="space-y-2 p-4 text-sm">
    <h3 className="font-semibold">{title}</h3>
    {children}
  </Card>
)

/**
 * The highest value of one series as a rounded percentage: points at 41.6 and 63.4 give '63%'. A
 * missing or empty series gives undefined, so that the caller can choose its own fallback with ??.
 * Without the length check, Math.max of nothing would yield -Infinity.
 */
const peakOf = (series: TrendSeries[], id: TrendSeries['id']): string | undefined => {
  const points = series.find((each) => each.id === id)?.points ?? []
  return points.length > 0 ? `${Math.round(Math.max(...points.map(({ y }) => y)))}%` : undefined
}

/**
 * Only the list in the middle scrolls, so the retest button above and the CUDA button below stay
 * in view. The min-h-0 classes matter for this: a flex child otherwise refuses to shrink below its
 * content, and the list would overflow instead of scrolling. The CUDA button appears only if the
 * flow carries a recommendation for it.
 */
function DeviceColumn({ flow, onRetest, onOpenCudaSettings }: ResultActions & { flow: BenchmarkFlow }) {
  const t = useI18n()
  const { deviceSnapshot: device, cudaRecommendation } = flow
  // Puts a dot between the parts, so '16 GB' and 'Linux' become '16 GB · Linux'.
  const join = (...parts: string[]) => parts.join(' · ')
  return (
    <div className="flex min-h-0 flex-col gap-3">
      <SectionTitle title={t(radial.deviceInfoTitle)} description={join(device.provider, device.os)}>
        <QmButton
          size="sm"
          variant="outline"
          label={radial.retest}
          leftSection={<RotateCcw size={14} />}
          onClick={onRetest}
        />
      </SectionTitle>
      <ScrollArea className="min-h-0 flex-1">
        <dl className="space-y-2 pb-6">
          <InfoCard label={t(labels.device)} value={device.name} />
          <InfoCard label={t(labels.cpu)} value={device.cpu} />
          <InfoCard label={t(labels.gpu)} value={device.gpu} />
          <InfoCard label={t(labels.currentProvider)} value={device.provider} />
          <InfoCard label={`${t(labels.memory)} / ${t(labels.system)}`} value={join(device.memory, device.os)} />
          <InfoCard label={t(labels.providerReason)} value={device.providerReason} />
        </dl>
      </ScrollArea>
      {cudaRecommendation && (
        <QmButton variant="outline" leftSection={<Cpu size={16} />} onClick={onOpenCudaSettings}>
          {cudaRecommendation.buttonLabel}
        </QmButton>
      )}
    </div>
  )
}

function Score({ performanceScore }: Pick<BenchmarkFlow, 'performanceScore'>) {
  const t = useI18n()
  // The order of the parts matters: the first is shown as the formula, without its label, and the
  // rest become labelled rows. With no score the list is empty, and the card keeps only its title.
  const [formula, ...factors] = performanceScore?.parts ?? []
  return (
    <DetailCard title={t(radial.scoreFormulaTitle)}>
      {formula && <p className="text-muted-foreground">{formula.value}</p>}
      <ValueRows rows={factors} />
    </DetailCard>
  )
}

/**
 * The evidence may be missing, so the audio and provider rows have fallbacks, the latter from the
 * device snapshot. The two transcripts have none and are left out when absent or empty.
 */
function Evidence({ flow }: { flow: BenchmarkFlow }) {
  const t = useI18n()
  const { fileResultEvidence: shown, fileResultView: run } = flow
  // The first row depends on whether there is a score, not on the evidence.
  const rows = [
    { label: t(labels.fixedSample), value: t(flow.performanceScore ? copy.evidencePass : copy.prediction.pending) },
    { label: t(evidence.benchmarkAudioTitle), value: shown?.audioDurationLabel ?? t(copy.fixedBenchmarkWav) },
    { label: t(evidence.actualTextTitle), value: run.werLabel },
    { label: t(labels.provider), value: shown?.providerLabel ?? flow.deviceSnapshot.provider },
  ]
  return (
    <DetailCard title={t(labels.resultEvidence)}>
      <ValueRows rows={rows} />
      {shown?.referenceText && <p>{t(evidence.referenceTextLabel) + shown.referenceText}</p>}
      {shown?.actualText && <p>{t(evidence.actualTextLabel) + shown.actualText}</p>}
    </DetailCard>
  )
}

function Details({ flow }: { flow: BenchmarkFlow }) {
  const t = useI18n()
  const { fileResultView: run, recommendationSummary: summary } = flow
  // An empty GPU series is dropped so that the chart shows no legend entry for it; any other
  // series stays even without points. What remains also decides hasGpu, and with it whether the
  // note on missing telemetry joins the reasons.
  const series = flow.fileResultTrendSeries.filter(({ id, points }) => id !== 'gpu' || points.length > 0)
  const hasGpu = series.some(({ id }) => id === 'gpu')
  // The labels serve as React keys for the cards, so they must differ from one another. A missing
  // CPU peak reads '--', a missing GPU peak is put in words.
  const figures = [
    { label: 'RTF', value: run.totalRtfLabel },
    { label: 'WER', value: run.werLabel },
    { label: t(metrics.totalElapsed), value: run.totalElapsedLabel },
    { label: t(metrics.initElapsed), value: run.initElapsedLabel },
    { label: t(metrics.peakCpu), value: peakOf(series, 'cpu') ?? '--' },
    { label: t(labels.gpuPeak), value: peakOf(series, 'gpu') ?? t(labels.gpuUnavailable) },
  ]
  // Coverage comes first, then the summary's own reasons, the whisper advice and the GPU note. The
  // filter removes what is undefined, an empty text, and the false that hasGpu leaves. Each reason
  // is its own React key, so no two should be equal.
  const reasons = [
    ...[summary?.coverageSummary, ...(summary?.reasons ?? []), run.whisperAdvice],
    !hasGpu && t(radial.gpuTelemetryUnavailable),
  ].filter(Boolean)
  return (
    <ScrollArea className="min-h-0">
      <div className="space-y-3 pr-3 pb-6">
        <SectionTitle title={t(radial.detailsTitle)} description={t(finalResult.detailsDescription)} />
        <Card className="space-y-3 p-4">
          <PerformanceBenchmarkTrendChart series={series} height={150} />
          <div className="grid grid-cols-2 gap-2">
            {figures.map((figure) => (
              <MetricCard key={figure.label} {...figure} />
            ))}
          </div>
        </Card>
        <Score performanceScore={flow.performanceScore} />
        <DetailCard title={t(recommendation.reasonTitle)}>
          {reasons.map((reason) => (
            <p key={String(reason)}>{reason}</p>
          ))}
        </DetailCard>
        <Evidence flow={flow} />
      </div>
    </ScrollArea>
  )
}

/** What the benchmark was run for: it stands beside the score, and needs no scrolling. */
export function Recommendation({ flow }: { flow: BenchmarkFlow }) {
  // The length check covers both a missing summary and an empty list of defaults. In either case a
  // sentence replaces the rows: the summary's description, or the status label if there is none.
  const t = useI18n()
  const { recommendationSummary: summary } = flow
  return (
    <DetailCard title={t(recommendation.title)}>
      {summary?.recommendedDefaults.length ? (
        <ValueRows rows={summary.recommendedDefaults} />
      ) : (
        <p>{summary?.description ?? flow.statusLabel}</p>
      )}
    </DetailCard>
  )
}

/**
 * The rest object holds just the two callbacks, which only the device column needs. That column
 * keeps its 330 pixels; the minmax with 0 lets the other one shrink below the width of its
 * content.
 */
export function ResultPanel({ flow, ...actions }: ResultActions & { flow: BenchmarkFlow }) {
  return (
    <div className="benchmark-result grid min-h-0 grid-cols-[330px_minmax(0,1fr)] gap-6 px-6">
      <DeviceColumn flow={flow} {...actions} />
      <Details flow={flow} />
    </div>
  )
}
