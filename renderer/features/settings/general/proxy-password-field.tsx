/*
 * A password input with an icon that tells how the password is kept and, once one is saved, a
 * button to show or hide it. The text belongs to the parent, while the kind of storage, the saved
 * flag and the reveal action come from the download settings store. A failed reveal is passed up,
 * since the parent has the place to show it.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { QmInput } from '@renderer/components/input/qm-input'
import { QmTooltipContent } from '@renderer/components/overlay/qm-tooltip'
import { useI18n } from '@renderer/components/text/use-i18n'
import {
  useDownloadConfigActionsSelector,
  useDownloadConfigDataSelector,
} from '@renderer/store/download-settings.store'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { Eye, EyeOff, ShieldCheck, TriangleAlert } from 'lucide-react'
import { useState } from 'react'

const texts = I18nKey.linkTranscription.settings
const { showApiKey, hideApiKey } = I18nKey.translation.settings

/**
 * Looked up by the persistence that the store reports. The saved text serves as the icon's tooltip
 * and as the placeholder when a password is saved; the empty text is the placeholder otherwise.
 */
const STORAGES = {
  secure: {
    icon: <ShieldCheck size={14} className="text-success" />,
    saved: texts.proxyPasswordStorageSecure,
    empty: texts.proxyPasswordPlaceholderOptionalSecure,
  },
  memory: {
    icon: <TriangleAlert size={14} className="text-warning" />,
    saved: texts.proxyPasswordStorageMemory,
    empty: texts.proxyPasswordPlaceholderOptionalMemory,
  },
}

interface ProxyPasswordFieldProps {
  value: string
  onChange: (password: string) => void
  onBlur: () => void
  onRevealFailure: (message: string) => void
}

export function ProxyPasswordField({ value, onChange, onBlur, onRevealFailure }: ProxyPasswordFieldProps) {
  const t = useI18n()
  const { proxyCredentialStorage, hasSavedProxyPassword } = useDownloadConfigDataSelector()
  const { revealProxyPassword } = useDownloadConfigActionsSelector()
  // The correction below runs during render and not in an effect, so React renders again before an
  // unmasked field reaches the screen. The condition is false on that second pass, so it cannot
  // loop.
  const [wantsToSee, setWantsToSee] = useState(false)
  // Without a saved password there is no button that could mask the field again.
  if (wantsToSee && !hasSavedProxyPassword) setWantsToSee(false)
  const storage = STORAGES[proxyCredentialStorage.persistence]

  async function toggleVisibility() {
    try {
      // Asks the store only when the field is about to be shown and is empty. Text that is already
      // here needs no request, and neither does hiding.
      if (!wantsToSee && !value) await revealProxyPassword()
      // Reached only if the reveal succeeded; a rejection jumps to the catch and the field stays
      // masked.
      setWantsToSee(!wantsToSee)
    } catch (error) {
      onRevealFailure(tryGetErrorMessage(error))
    }
  }

  const endIcon = (
    <span className="pointer-events-auto flex items-center gap-1">
      {hasSavedProxyPassword && (
        <QmButton
          size="mini-icon"
          variant="ghost"
          aria-label={t(wantsToSee ? hideApiKey : showApiKey)}
          leftSection={wantsToSee ? <Eye size={14} /> : <EyeOff size={14} />}
          onClick={toggleVisibility}
        />
      )}
      <QmTooltipContent tooltip={storage.saved}>
        <span role="img" aria-label={t(storage.saved)} className="cursor-help">
          {storage.icon}
        </span>
      </QmTooltipContent>
    </span>
  )

  return (
    <QmInput
      {...{ value, onChange, onBlur, endIcon }}
      label={texts.proxyPassword}
      placeholder={hasSavedProxyPassword ? storage.saved : storage.empty}
      inputProps={{ type: wantsToSee ? 'text' : 'password', autoComplete: 'off', className: 'pr-16' }}
    />
  )
}
