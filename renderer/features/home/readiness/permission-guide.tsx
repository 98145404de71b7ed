/*
 * Shows which permissions are missing, with a way to the system settings for each and a button to
 * check again. The modal gets its data and handlers as props, and the container at the end
 * connects it to the permission guide's store. A user opens the settings from a row, grants the
 * permission there and comes back to check again. The store then drops what has been granted, and
 * once nothing is missing it closes the guide and retries the action that was held up.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { QmModal } from '@renderer/components/dialog/qm-modal'
import { useI18n } from '@renderer/components/text/use-i18n'
import { CONFIG } from '@renderer/config/config'
import type { HomePermission } from '@renderer/services/permissions'
import { useHomePermissionGuideActions, useHomePermissionGuideData } from '@renderer/store/permission-guide.store'
import { sendError } from '@renderer/utils/notification'
import { showFailure } from '@renderer/utils/show-failure'
import { I18nKey } from '@shared/i18n/keys'
import { AppWindow, Mic } from 'lucide-react'

const texts = I18nKey.permissions.homeGuide
/**
 * Keyed by permission, like texts.permissions. A further kind of HomePermission needs an entry in
 * both, because a row looks itself up in each.
 */
const ICONS = { microphone: Mic, screenRecording: AppWindow }

/** As the privacy settings of macOS list it. */
const HELPER_NAME = 'Quillmere Helper (quillmere-cli)'

interface HomePermissionGuideModalProps {
  opened: boolean
  missingPermissions: HomePermission[]
  loading: boolean
  onClose: () => void
  /**
   * Takes the permission, as one handler serves the whole list. The modal binds it for each row,
   * so PermissionRow calls its own version without having to pass it.
   */
  onOpenSettings: (permission: HomePermission) => unknown
  onRecheck: () => unknown
}

function PermissionRow({ permission, onOpenSettings }: { permission: HomePermission; onOpenSettings: () => unknown }) {
  const t = useI18n()
  const Icon = ICONS[permission]
  return (
    <li className="flex items-center gap-3 p-3">
      <Icon size={20} className="text-primary" />
      <div className="min-w-0 flex-1">
        <p className="font-medium">{t(texts.permissions[permission].title)}</p>
        <p className="text-muted-foreground text-xs">{t(texts.permissions[permission].description)}</p>
      </div>
      <QmButton size="sm" variant="outline" label={I18nKey.permissions.actions.openSettings} onClick={onOpenSettings} />
    </li>
  )
}

export function HomePermissionGuideModal(props: HomePermissionGuideModalProps) {
  // The same onClose serves the cancel button and the modal's own way of closing, so both leave
  // the guide in the same state.
  const { opened, missingPermissions, loading, onClose, onOpenSettings, onRecheck } = props
  const t = useI18n()
  return (
    <QmModal
      opened={opened}
      size="lg"
      title={texts.title}
      onClose={onClose}
      withFooter
      footer={
        <>
          <QmButton size="md" variant="outline" label={I18nKey.common.cancel} onClick={onClose} />
          <QmButton size="md" label={texts.actions.recheck} loading={loading} onClick={onRecheck} />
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
          <PermissionRow key={permission} permission={permission} onOpenSettings={() => onOpenSettings(permission)} />
        ))}
      </ul>
    </QmModal>
  )
}

/**
 * The spread supplies opened, missingPermissions and loading from the store, so a change there
 * renders the guide again. Both asynchronous actions are caught here, because the buttons do not
 * wait for them. A failure to open the settings gives a general message, while a failed check is
 * passed to showFailure with its error.
 */
export function HomePermissionGuideContainer() {
  const { closeGuide, openSettings, recheckAndRetry } = useHomePermissionGuideActions()
  return (
    <HomePermissionGuideModal
      {...useHomePermissionGuideData()}
      onClose={closeGuide}
      onOpenSettings={(permission) => openSettings(permission).catch(() => sendError(I18nKey.error.somethingWentWrong))}
      onRecheck={() => recheckAndRetry().catch(showFailure)}
    />
  )
}
