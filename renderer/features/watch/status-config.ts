/*
 * Maps each watch task status to the icon, colour class and text key that stand for it, and tells
 * which statuses count as running. Other code gets a look through `lookOfStatus`, so the table
 * stays private and a status it does not hold still gets something to show. Since the table is a
 * full `Record`, a status added to the enum will not type-check until it has an entry here.
 */
import { I18nKey } from '@shared/i18n/keys'
import { WatchTaskStatus } from '@shared/types/record-status'
import { BUSY_WATCH_TASK_STATUSES } from '@shared/types/watch'
import {
  Ban,
  Circle,
  CircleCheck,
  Clock,
  Copy,
  FileX,
  LoaderCircle,
  type LucideIcon,
  RefreshCw,
  TriangleAlert,
} from 'lucide-react'

interface StatusLook {
  icon: LucideIcon
  /** A colour class. */
  tone: string
  /**
   * An i18n key, not finished text: whoever shows it has to translate it.
   */
  label: string
}

const { watch } = I18nKey
const MUTED = 'text-muted-foreground'

/** How the status of a file shows in every list. */
const STATUS_CONFIG: Record<WatchTaskStatus, StatusLook> = {
  [WatchTaskStatus.Pending]: { icon: Clock, tone: MUTED, label: watch.statusPending },
  [WatchTaskStatus.Converting]: { icon: RefreshCw, tone: 'text-info', label: watch.statusConverting },
  [WatchTaskStatus.Transcribing]: { icon: LoaderCircle, tone: 'text-info', label: watch.statusTranscribing },
  [WatchTaskStatus.Cancelling]: { icon: LoaderCircle, tone: MUTED, label: watch.statusCancelling },
  [WatchTaskStatus.Cancelled]: { icon: Ban, tone: MUTED, label: watch.statusCancelled },
  [WatchTaskStatus.Completed]: { icon: CircleCheck, tone: 'text-success', label: watch.statusCompleted },
  [WatchTaskStatus.Failed]: { icon: TriangleAlert, tone: 'text-destructive', label: watch.statusFailed },
  [WatchTaskStatus.Duplicate]: { icon: Copy, tone: 'text-warning', label: watch.statusDuplicate },
  [WatchTaskStatus.Skipped]: { icon: FileX, tone: MUTED, label: watch.statusSkipped },
}

const UNKNOWN: StatusLook = { icon: Circle, tone: MUTED, label: I18nKey.common.unknown }

/**
 * Without a status, or with one the table lacks at runtime, the result is `UNKNOWN`, so callers
 * can destructure it unchecked.
 */
export const lookOfStatus = (status?: WatchTaskStatus): StatusLook => (status && STATUS_CONFIG[status]) || UNKNOWN

/** Working on the file, or about to stop. */
export const isTaskRunning = (status: WatchTaskStatus) => BUSY_WATCH_TASK_STATUSES.includes(status)
