/*
 * Lists the system, processor and graphics adapters of the machine, followed by the latest
 * benchmark. On mounting, SettingDeviceInfo asks the main process for the system information and
 * puts it into the device store, from which the cards are drawn; until then their values show a
 * dash. The benchmark part reads its own store and does not depend on that request. Values pass
 * through FieldCard, which is the one place where a missing value becomes a dash, so the code
 * before it hands on undefined.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { Badge } from '@renderer/components/display/badge'
import { Card } from '@renderer/components/display/card'
import { useI18n } from '@renderer/components/text/use-i18n'
import { buildPerformanceBenchmarkRecommendationSummary } from '@renderer/features/benchmark/advice/recommendation-summary'
import { ValueRow, ValueRows } from '@renderer/features/benchmark/screen/value-rows'
import { ipcAction } from '@renderer/ipc/action'
import { usePerformanceData } from '@renderer/store/benchmark.store'
import { useDeviceStore } from '@renderer/store/devices.store'
import { useWindowActionsSelector } from '@renderer/store/windows.store'
import { formatDate } from '@renderer/utils/date'
import type { BenchmarkReport } from '@shared/benchmark/report'
import { I18nKey } from '@shared/i18n/keys'
import { mbToGB } from '@shared/utils/file-size'
import { Info } from 'lucide-react'
import { type ReactNode, useEffect } from 'react'

/**
 * These hold translation keys, not texts. A key still has to go through t, here or in the
 * component that receives it.
 */
const { benchmark, cpu, gpu, os, tip } = I18nKey.settings.deviceInfo
const { evidence, recommendation } = I18nKey.performanceBenchmark

/** The label, the value, and the value's place among those of its card. */
type Field = [label: string, value: string | undefined, id: string]

/** A virtual machine gives 0 for what it does not know. */
const withUnit = (value: number | '-' | undefined, unit: string) =>
  value && value !== '-' ? `${value}${unit}` : undefined

/**
 * Draws label and value pairs in two columns. The id serves as the React key and as part of the
 * test id, so it must be unique in its card. An undefined or empty value shows a dash, and an
 * undefined one gets no tooltip; a value too long for its cell is cut off and can be read in full
 * in the tooltip.
 */
function FieldCard({ fields }: { fields: Field[] }) {
  const t = useI18n()
  return (
    <Card className="p-4">
      <dl className="grid grid-cols-2 gap-x-6 gap-y-3">
        {fields.map(([label, value, id]) => (
          <div key={id} className="min-w-0">
            <dt className="text-muted-foreground text-xs">{t(label)}</dt>
            <dd
              title={value}
              data-testid={`settings-device-${id}-value`}
              className="select-text truncate text-sm tabular-nums"
            >
              {value || '-'}
            </dd>
          </div>
        ))}
      </dl>
    </Card>
  )
}

/**
 * The title is a translation key. The action sits at the right end of the heading, and a false or
 * undefined one leaves that place empty.
 */
function Section({ title, action, children }: { title: string; action?: ReactNode; children: ReactNode }) {
  const t = useI18n()
  return (
    <section className="space-y-2">
      <div className="flex items-center justify-between gap-4">
        <h3 className="font-semibold text-sm">{t(title)}</h3>
        {action}
      </div>
      {children}
    </section>
  )
}

/**
 * Condenses a report into the advised defaults, the evidence and the reasons. The evidence and
 * reason blocks are left out when they have no entries, so no heading stands alone.
 */
function Recommendation({ report }: { report: BenchmarkReport }) {
  const t = useI18n()
  // The summary gets t and builds its texts with it, which is why title, description, status and
  // reasons are shown below without being translated again.
  const summary = buildPerformanceBenchmarkRecommendationSummary(report, t)
  // There may be nothing to recommend; the measured values above then stand without this card.
  if (!summary) return null
  return (
    <Card className="space-y-3 bg-muted/40 p-4">
      <div className="flex items-start justify-between gap-4">
        <div>
          <p className="font-medium">{summary.title}</p>
          <p className="text-muted-foreground text-xs">{summary.description}</p>
        </div>
        <Badge variant="outline">{summary.statusLabel}</Badge>
      </div>
      <ValueRows rows={summary.recommendedDefaults} />
      {summary.evidenceEntries.length > 0 && (
        <div>
          <p className="font-medium text-xs">{t(evidence.badge)}</p>
          <ValueRows rows={summary.evidenceEntries} />
        </div>
      )}
      {summary.reasons.length > 0 && (
        <div>
          <p className="font-medium text-xs">{t(recommendation.reasonTitle)}</p>
          <ul className="list-disc space-y-1 pt-1 pl-4 text-muted-foreground">
            {summary.reasons.map((reason) => (
              <li key={reason}>{reason}</li>
            ))}
          </ul>
        </div>
      )}
    </Card>
  )
}

/**
 * Switches between two states. With a measured report it shows the results and offers "again" in
 * the heading; otherwise it shows a hint with the start button inside the card. Both buttons open
 * the same modal.
 */
function LatestBenchmark() {
  const t = useI18n()
  const { latestReport: report } = usePerformanceData()
  const { setPerformanceBenchmarkModal } = useWindowActionsSelector()
  const open = () => setPerformanceBenchmarkModal(true)
  // A report can exist without a whisper probe and then counts as no benchmark at all. The
  // condition in the card below must agree with this one, or both buttons, or neither, would be
  // shown.
  const isMeasured = report?.whisperProbe !== undefined
  return (
    <Section
      title={benchmark.title}
      action={isMeasured && <QmButton size="sm" variant="outline" label={benchmark.again} onClick={open} />}
    >
      <Card className="space-y-3 p-4 text-sm">
        {report?.whisperProbe ? (
          <>
            <div>
              <ValueRow label={t(benchmark.time)} value={formatDate(report.timestamp)} />
              <ValueRow label={t(benchmark.whisper)} value={t(benchmark.whisperTiers[report.whisperProbe.tier])} />
              <ValueRow label={t(benchmark.provider)} value={report.providerDecision.provider} />
              {report.mlEngineProbe && (
                <ValueRow label={t(benchmark.mlEngine)} value={t(benchmark.mlEngineTiers[report.mlEngineProbe.tier])} />
              )}
            </div>
            <Recommendation report={report} />
          </>
        ) : (
          <div className="flex items-center justify-between gap-4">
            <p className="text-muted-foreground">{t(benchmark.none)}</p>
            <QmButton size="sm" label={benchmark.start} onClick={open} />
          </div>
        )}
      </Card>
    </Section>
  )
}

/** What this machine is made of, and what the latest benchmark says of it. */
export function SettingDeviceInfo() {
  const t = useI18n()
  // Undefined or null until an answer has been stored, hence the optional chaining below. The
  // store outlives this screen, so a later visit can start with the values of an earlier one.
  const machine = useDeviceStore((store) => store.systemInfo)
  const { setSystemInfo } = useDeviceStore((store) => store.actions)
  useEffect(() => {
    // An empty answer or a refused call changes nothing in the store: what was known stays on the
    // screen, and the rest keeps its dash.
    ipcAction.utils.getSystemInfo().then(
      (answer) => answer && setSystemInfo(answer),
      () => {},
    )
  }, [setSystemInfo])

  // Kept apart so that the cores row can test it first. With 8 physical and 16 logical cores the
  // row reads "8 / 16"; without a processor the whole value is undefined rather than a text made
  // of two undefined parts.
  const processor = machine?.cpu
  // Model, vendor, memory and bus are parallel lists in which one index means one adapter. The
  // models decide how many cards are drawn, and a gap in another list shows as a dash. Before the
  // first answer the list is empty as well.
  const adapters = machine?.gpu.model ?? []
  return (
    <div className="flex flex-col gap-6">
      <Section title={os.title}>
        <FieldCard
          fields={[
            [os.platform, machine?.os.platform, 'os-platform'],
            [os.release, machine?.os.release, 'os-release'],
            [os.arch, machine?.os.arch, 'os-arch'],
            [os.memory, withUnit(machine?.memory, 'GB'), 'os-memory'],
          ]}
        />
      </Section>
      <Section title={cpu.title}>
        <FieldCard
          fields={[
            [cpu.brand, processor?.brand, 'cpu-brand'],
            [cpu.manufacturer, processor?.manufacturer, 'cpu-manufacturer'],
            [cpu.cores, processor && `${processor.physicalCores} / ${processor.cores}`, 'cpu-cores'],
            [cpu.speed, withUnit(processor?.speed, 'GHz'), 'cpu-speed'],
            [cpu.speedMax, withUnit(processor?.speedMax, 'GHz'), 'cpu-speed-max'],
          ]}
        />
      </Section>
      <Section title={gpu.title}>
        {adapters.length === 0 && <Card className="p-4 text-muted-foreground text-sm">{t(gpu.noGPU)}</Card>}
        {adapters.map((model, index) => (
          <FieldCard
            key={index}
            fields={[
              [gpu.vendor, machine?.gpu.vendor[index], `gpu-${index}-vendor`],
              [gpu.model, model, `gpu-${index}-model`],
              [gpu.vram, withUnit(mbToGB(machine?.gpu.vram[index]), 'GB'), `gpu-${index}-vram`],
              [gpu.bus, machine?.gpu.bus[index], `gpu-${index}-bus`],
            ]}
          />
        ))}
      </Section>
      <LatestBenchmark />
      <p className="flex items-start gap-2 text-muted-foreground text-xs">
        <Info size={14} className="mt-0.5 shrink-0" />
        {t(tip)}
      </p>
    </div>
  )
}
