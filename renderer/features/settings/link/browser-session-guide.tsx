import { QmButton } from '@renderer/components/button/qm-button'
import { QmModal } from '@renderer/components/dialog/qm-modal'
import { useI18n } from '@renderer/components/text/use-i18n'
import { I18nKey } from '@shared/i18n/keys'
import { Info } from 'lucide-react'

interface BrowserSessionGuideProps {
  opened: boolean
  onClose: () => void
  onOpenSettings: () => Promise<void>
  onRecheck: () => Promise<void>
}

const { linkTranscription, permissions, common } = I18nKey
const { title, description, usesSession, noOtherUse, reselect } = linkTranscription.permissionGuide

/** How to let the application read a browser's session, where the system forbids it. */
export function BrowserSessionGuide({ opened, onClose, onOpenSettings, onRecheck }: BrowserSessionGuideProps) {
  const t = useI18n()
  return (
    <QmModal
      opened={opened}
      onClose={onClose}
      size="lg"
      title={title}
      contentTestId="browser-session-permission-guide"
      bodyClassName="space-y-4 text-sm"
    >
      <p className="flex gap-2 rounded-lg bg-info/10 p-3 text-info">
        <Info size={16} className="mt-0.5 shrink-0" />
        {t(description)}
      </p>
      <ul className="list-disc space-y-1 pl-5 text-muted-foreground">
        {[usesSession, noOtherUse, reselect].map((item) => (
          <li key={item}>{t(item)}</li>
        ))}
      </ul>
      <div className="flex justify-end gap-2">
        <QmButton size="sm" variant="outline" label={common.cancel} onClick={onClose} />
        <QmButton size="sm" variant="outline" label={permissions.actions.openSettings} onClick={onOpenSettings} />
        <QmButton size="sm" label={permissions.homeGuide.actions.recheck} onClick={onRecheck} />
      </div>
    </QmModal>
  )
}
