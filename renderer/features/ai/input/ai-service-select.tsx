/*
 * Offers the AI services in a select and passes on what the user picks. The options come from the
 * store's services, grouped by kind, with the built-in one first where the build has an account. A
 * pick goes to the caller's onChange if there is one, and otherwise changes the service in the
 * store. Values are strings throughout, so record ids are turned into strings before they are
 * compared.
 */
import { QmSelect } from '@renderer/components/picker/qm-select'
import { useI18n } from '@renderer/components/text/use-i18n'
import { CONFIG } from '@renderer/config/config'
import { useAiServiceStore } from '@renderer/store/ai-service.store'
import { useWindowsStore } from '@renderer/store/windows.store'
import { cn } from '@renderer/utils/cn'
import { showFailure } from '@renderer/utils/show-failure'
import type { AiServiceRecord } from '@shared/ai/records'
import { I18nKey } from '@shared/i18n/keys'
import { SettingTabType } from '@shared/types/enums'
import { Bot } from 'lucide-react'
import { useMemo } from 'react'

/** The built-in service as a value of the select. */
export const OFFICIAL_SERVICE_ID = '0'
const LEGACY_OFFICIAL_SERVICE_ID = 'official'

const ADD_SERVICE = 'add'

/**
 * Either spelling counts as the built-in service, so a value of 'official' still matches the
 * option, whose own value is '0'.
 */
const isOfficialServiceValue = (value: string) => value === OFFICIAL_SERVICE_ID || value === LEGACY_OFFICIAL_SERVICE_ID

interface AiServiceSelectProps {
  label?: string
  /** Without it, the service that is chosen for new chats. */
  value?: string
  /** Without it, the choice counts for new chats. */
  onChange?: (value: string) => Promise<unknown>
  className?: string
  /** A service that a record still names but that is gone. */
  missingOption?: { value: string; label: string }
}

const toOption = ({ id, name }: AiServiceRecord) => ({ value: String(id), label: name })

/** The services by kind, in the order in which the kinds come up. */
function groupByKind(services: AiServiceRecord[]) {
  // A Set keeps the order of first insertion: services of the kinds a, b, a give the groups a and
  // b, the first with two items.
  const kinds = [...new Set(services.map(({ service }) => service))]
  return kinds.map((group) => ({ group, items: services.filter(({ service }) => service === group).map(toOption) }))
}

export function AiServiceSelect(props: AiServiceSelectProps) {
  const { label = I18nKey.aiChat.service, value, onChange, className, missingOption } = props
  const t = useI18n()
  const aiServices = useAiServiceStore((store) => store.aiServices)
  const selected = useAiServiceStore((store) => store.aiService)
  const { useAiService } = useAiServiceStore((store) => store.actions)
  const shown = value ?? String(selected?.id ?? OFFICIAL_SERVICE_ID)
  const officialName = t(I18nKey.settings.aiService.services.official.name)
  const addLabel = t(I18nKey.settings.aiService.addService)
  const options = useMemo(() => {
    // A build without an account has no service of its own to offer.
    const official = CONFIG.hasAccount ? [{ value: OFFICIAL_SERVICE_ID, label: officialName }] : []
    // Disabled, so that the removed service can be shown as the current value but not picked
    // again.
    const missing = missingOption ? [{ ...missingOption, disabled: true }] : []
    const all = [...official, ...missing, ...groupByKind(aiServices)]
    // With nothing to offer, one entry leads to the settings. Its value is caught at the start of
    // choose, before it could be taken for a service id.
    return all.length > 0 ? all : [{ value: ADD_SERVICE, label: `${addLabel}…` }]
  }, [aiServices, missingOption, officialName, addLabel])

  async function choose(picked: string): Promise<void> {
    if (picked === ADD_SERVICE) {
      return useWindowsStore.getState().actions.openSettingModal(SettingTabType.AiService)
    }
    const id = isOfficialServiceValue(picked) ? OFFICIAL_SERVICE_ID : picked
    if (onChange) await onChange(id).catch(showFailure)
    else if (id === OFFICIAL_SERVICE_ID) await useAiService(null)
    else {
      // The store takes the whole record, not the id. If the service has left the list in the
      // meantime, the pick changes nothing.
      const service = aiServices.find((one) => String(one.id) === id)
      if (service) await useAiService(service)
    }
  }

  return (
    <QmSelect
      hideLabel
      label={label}
      className={cn('w-44 min-w-0 shrink', className)}
      leftSection={<Bot size={14} />}
      data={options}
      value={isOfficialServiceValue(shown) ? OFFICIAL_SERVICE_ID : shown}
      onChange={choose}
    />
  )
}
