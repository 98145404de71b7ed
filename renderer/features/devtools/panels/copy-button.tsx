/*
 * Copies a text through the ipc clipboard call and then shows a check mark for 1600 ms, as an icon
 * or a labelled button.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { ipcAction } from '@renderer/ipc/action'
import { I18nKey } from '@shared/i18n/keys'
import { Check, Copy } from 'lucide-react'
import { useEffect, useState } from 'react'

const { copy, copied } = I18nKey.devTools
const SHOWN_MS = 1600

export function CopyButton({ text, isIcon = false }: { text: string; isIcon?: boolean }) {
  // A time, not a flag: a second press changes the value, so the effect clears the old timer and
  // starts a new one. Pressed at 0 and 1000 ms, the mark stays until 2600.
  const [copiedAt, setCopiedAt] = useState<number>()
  useEffect(() => {
    if (copiedAt === undefined) return
    const timer = setTimeout(() => setCopiedAt(undefined), SHOWN_MS)
    return () => clearTimeout(timer)
  }, [copiedAt])

  const label = copiedAt === undefined ? copy : copied
  const leftSection = copiedAt === undefined ? <Copy size={14} /> : <Check size={14} />
  // A failed write takes a mark still on show away at once.
  const write = () =>
    ipcAction.utils.clipboard(text).then(
      () => setCopiedAt(Date.now()),
      () => setCopiedAt(undefined),
    )
  return isIcon ? (
    <QmTooltipButton size="mini-icon" variant="ghost" tooltip={label} leftSection={leftSection} onClick={write} />
  ) : (
    <QmButton size="sm" variant="ghost" label={label} leftSection={leftSection} onClick={write} />
  )
}
