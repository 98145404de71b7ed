/*
 * Renders the dialog that announces the model upgrade, lists its benefits and warns of what goes.
 * The parent owns whether it is open, and the one state kept here is whether a confirmation is
 * running. Pressing the button calls the parent's handler and waits for it, while the label tells
 * that work is going on. Closing is left to the parent, which has to turn open to false.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { QmModal } from '@renderer/components/dialog/qm-modal'
import { useI18n } from '@renderer/components/text/use-i18n'
import { I18nKey } from '@shared/i18n/keys'
import { Info, Rocket, Trash2 } from 'lucide-react'
import { useState } from 'react'

const texts = I18nKey.upgrade.modal
const BENEFITS = [texts.benefits.moreLanguages, texts.benefits.betterPerformance, texts.benefits.improvedAccuracy]

/** Cannot be dismissed: it goes when the old models have gone. */
export function ModelUpgradeModal({ open, onConfirm }: { open: boolean; onConfirm: () => unknown }) {
  const t = useI18n()
  const [isWorking, setIsWorking] = useState(false)

  // A failed onConfirm still puts the label back, so the button does not read as processing for
  // ever. The rejection itself passes on, as nothing here catches it.
  async function confirm() {
    setIsWorking(true)
    try {
      // The handler may return a promise or a plain value, since await takes both.
      await onConfirm()
    } finally {
      setIsWorking(false)
    }
  }

  return (
    <QmModal
      opened={open}
      size="lg"
      preventEscapeClose
      showCloseButton={false}
      title={
        <span className="flex items-center gap-2">
          <Rocket size={18} className="text-primary" />
          {t(texts.title)}
        </span>
      }
      desc={texts.subtitle}
      bodyClassName="space-y-3 text-sm"
      withFooter
      footer={<QmButton size="md" label={isWorking ? texts.processing : texts.confirm} onClick={confirm} />}
    >
      <p>{t(texts.description)}</p>
      <div className="rounded-lg bg-success/10 p-3">
        <h3 className="font-medium text-success">{t(texts.benefits.title)}</h3>
        <ul className="mt-1 list-disc pl-5">
          {BENEFITS.map((benefit) => (
            <li key={benefit}>{t(benefit)}</li>
          ))}
        </ul>
      </div>
      <div className="rounded-lg bg-warning/10 p-3">
        <h3 className="flex items-center gap-1.5 font-medium text-warning">
          <Trash2 size={16} />
          {t(texts.warning.title)}
        </h3>
        <p className="mt-1">{t(texts.warning.description)}</p>
      </div>
      <p className="flex items-center gap-1.5 text-muted-foreground text-xs">
        <Info size={14} className="shrink-0" />
        {t(texts.hint)}
      </p>
    </QmModal>
  )
}
