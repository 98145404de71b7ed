/*
 * Shows one AI service in a modal, with its facts, whether it answers, and buttons to edit, delete
 * or use it. A null service stands for the built-in one, which has no record: its name and
 * description come from its kind, and it can be neither edited nor deleted. Changes go through the
 * actions of the AI service store, and the modal closes once they have succeeded.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { StatusButton, type StatusResult } from '@renderer/components/button/status-button'
import { useConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { QmModal } from '@renderer/components/dialog/qm-modal'
import { useI18n } from '@renderer/components/text/use-i18n'
import { ipcDB } from '@renderer/ipc/db'
import { useAiServiceStore } from '@renderer/store/ai-service.store'
import { showFailure } from '@renderer/utils/show-failure'
import type { AiServiceRecord } from '@shared/ai/records'
import { AI_SERVICE_KINDS } from '@shared/ai/service-kinds'
import { I18nKey } from '@shared/i18n/keys'
import { AiServiceType } from '@shared/types/enums'
import { Copy, Pencil, Trash2 } from 'lucide-react'
import type { ReactNode } from 'react'
import { AiServiceProviderStatus } from './ai-service-provider-status'

const { common, settings } = I18nKey
const texts = settings.aiService

function Line({ label, children }: { label: string; children: ReactNode }) {
  const t = useI18n()
  return (
    <div className="flex items-center justify-between gap-4">
      <dt className="shrink-0 text-muted-foreground">{t(label)}</dt>
      <dd className="wrap-anywhere flex min-w-0 select-text items-center gap-1 text-right">{children}</dd>
    </div>
  )
}

/** The main process fills the clipboard, so the key is never shown. */
async function copyKey(id: number): Promise<StatusResult> {
  // Only whether there was a key comes back; the key itself does not pass through this code.
  const hasKey = await ipcDB.aiService.copyApiKey(id)
  return hasKey ? { type: 'success', message: texts.keyCopied } : { type: 'error', message: texts.noKey }
}

/**
 * The asterisks are fixed text and say nothing about the key or its length. They appear for each
 * kind that takes a key, even if none is stored; the copy button then answers with an error.
 */
function ServiceFacts({ id, baseUrl, model, service }: AiServiceRecord) {
  return (
    <dl className="space-y-2 text-xs">
      <Line label={texts.form.baseUrl}>{baseUrl}</Line>
      <Line label={texts.form.model}>{model}</Line>
      {AI_SERVICE_KINDS[service].hasApiKey && (
        <Line label={texts.form.apiKey}>
          **** **** **** ****
          <StatusButton
            size="mini-icon"
            variant="ghost"
            tooltip={common.copy}
            leftSection={<Copy size={12} />}
            onClick={() => copyKey(id)}
          />
        </Line>
      )}
    </dl>
  )
}

interface AiServiceDetailsProps {
  /** Null for the built-in service. */
  service: AiServiceRecord | null
  opened: boolean
  /**
   * Called by the modal itself and also after a successful removal or choice.
   */
  onClose: () => void
  onEdit: (service: AiServiceRecord) => void
}

export function AiServiceDetails({ service, opened, onClose, onEdit }: AiServiceDetailsProps) {
  const t = useI18n()
  const confirm = useConfirm()
  // Both sides fall back to null, so the built-in service counts as in use when the store has no
  // chosen service. Without that, undefined on one side and null on the other would not match.
  const isInUse = useAiServiceStore((store) => (store.aiService?.id ?? null) === (service?.id ?? null))
  // useAiService is an action of the store despite its hook-like name, so calling it in a click
  // handler is allowed.
  const { useAiService, removeAiService } = useAiServiceStore((store) => store.actions)
  const kind = AI_SERVICE_KINDS[service?.service ?? AiServiceType.Official]

  // Nothing happens unless the user confirms. If the removal fails, the failure is shown and the
  // modal stays open.
  async function remove({ id }: AiServiceRecord): Promise<void> {
    if (!(await confirm({ ...I18nKey.confirm.removeCommon, actionButtonVariant: 'destructive' }))) return
    await removeAiService(id).then(onClose, showFailure)
  }

  // Test ids differ by sort of service: "use" gives settings-ai-service-item-use-button for a
  // stored one and settings-ai-service-official-use-button for the built-in one.
  const button = (name: string) => `settings-ai-service-${service ? 'item' : 'official'}-${name}-button`
  const footer = (
    <>
      {service && (
        <>
          <QmButton
            size="sm"
            variant="outline"
            label={common.edit}
            leftSection={<Pencil size={12} />}
            data-testid={button('edit')}
            onClick={() => onEdit(service)}
          />
          <QmButton
            size="sm"
            variant="careful"
            label={common.delete}
            leftSection={<Trash2 size={12} />}
            data-testid={button('delete')}
            onClick={() => remove(service)}
          />
        </>
      )}
      <QmButton
        size="sm"
        label={common.use}
        disabled={isInUse}
        data-testid={button('use')}
        onClick={() => useAiService(service).then(onClose)}
      />
    </>
  )
  return (
    <QmModal opened={opened} title={service?.name ?? kind.name} size="md" withFooter footer={footer} onClose={onClose}>
      <div data-testid="settings-ai-service-detail-modal" className="space-y-4">
        <p className="text-muted-foreground text-sm">{t(kind.desc)}</p>
        {service && <ServiceFacts {...service} />}
        <AiServiceProviderStatus id={service?.id} service={service?.service ?? AiServiceType.Official} />
      </div>
    </QmModal>
  )
}
