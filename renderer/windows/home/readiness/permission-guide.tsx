/*
 * Shows the dialog that names the permissions still missing and leads the user to the system
 * settings for each. The store holds the open flag, the list and the loading state. A row opens
 * the settings for its permission, and the footer's main button asks the store to check again and
 * retry.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { QmModal } from '@renderer/components/dialog/qm-modal'
import { useI18n } from '@renderer/components/text/use-i18n'
import { CONFIG } from '@renderer/config/config'
import type { HomePermission } from '@renderer/services/permissions'
import { useHomePermissionGuideActions, useHomePermissionGuideData } from '@renderer/store/permission-guide.store'
import { sendError } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { AppWindow, Mic } from 'lucide-react'

/**
 * Text keys, not texts. The modal's title and the buttons' labels take a key as it is, while plain
 * elements need t around it.
 */
const texts = I18nKey.permissions.homeGuide
/**
 * Looked up by permission, so a new kind of HomePermission needs an entry here as well as a title
 * and a description among the texts.
 */
const ICONS = { microphone: Mic, screenRecording: AppWindow }

/** As the privacy settings of macOS list it. */
const HELPER_NAME = 'Quillmere Helper (quillmere-cli)'

function PermissionRow({ permission }: { permission: HomePermission }) {
  const t = useI18n()
  // Opening the settings can fail. The row then reports a general error, and the dialog stays as
  // it is for another try.
  const { openSettings } = useHomePermissionGuideActions()
  const Icon = ICONS[permission]
  return (
    <li className="flex items-center gap-3 p-3">
      <Icon size={20} className="text-primary" />
      <div className="min-w-0 flex-1">
        <p className="font-medium">{t(texts.permissions[permission].title)}</p>
        <p className="text-muted-foreground text-xs">{t(texts.permissions[permission].description)}</p>
      </div>
      <QmButton
        size="sm"
        variant="outline"
        label={I18nKey.permissions.actions.openSettings}
        onClick={() => openSettings(permission).catch(() => sendError(I18nKey.error.somethingWentWrong))}
      />
    </li>
  )
}

export function HomePermissionGuideModal() {
  const t = useI18n()
  // The rows are drawn straight from missingPermissions, so one that leaves the list after a
  // recheck loses its row. An empty list leaves just the heading.
  const { opened, loading, missingPermissions } = useHomePermissionGuideData()
  // Cancel and the modal's own way of closing share closeGuide, so both leave the store in the
  // same state.
  const { closeGuide, recheckAndRetry } = useHomePermissionGuideActions()
  return (
    <QmModal
      opened={opened}
      size="lg"
      title={texts.title}
      onClose={closeGuide}
      withFooter
      footer={
        <>
          <QmButton size="md" variant="outline" label={I18nKey.common.cancel} onClick={closeGuide} />
          <QmButton size="md" label={texts.actions.recheck} loading={loading} onClick={recheckAndRetry} />
        </>
      }
    >
      <div className="rounded-lg bg-muted p-3">
        <p>{t(texts.description)}</p>
        {CONFIG.isMac && (
          <p className="mt-1 text-muted-foreground text-xs">{t(texts.helperIdentity, { helper: HELPER_NAME })}</p>
        )}
      </div>
      <h3 className="mt-4 mb-2 font-medium">{t(texts.requiredTitle)}</h3>
      <ul className="divide-y rounded-lg border">
        {missingPermissions.map((permission) => (
          <PermissionRow key={permission} permission={permission} />
        ))}
      </ul>
    </QmModal>
  )
}
