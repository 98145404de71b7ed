/*
 * Lists the AI services, opens the details of one on a click, and adds or edits services through a
 * form dialog. The component reads the services and the one in use from the store, while a local
 * hook holds the form's values and its open state and saves through the store's actions. Adding
 * starts from blank values for the chosen kind; editing goes from the details dialog to the form
 * with the values of that service. The built-in service has no record here and is represented by
 * null.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { useConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { DISCARD_CHANGES } from '@renderer/components/dialog/question'
import { DialogEmptyState } from '@renderer/components/display/dialog-empty-state'
import { QmDialogForm } from '@renderer/components/form/qm-dialog-form'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '@renderer/components/overlay/dropdown-menu'
import { useI18n } from '@renderer/components/text/use-i18n'
import { CONFIG } from '@renderer/config/config'
import { useAiServiceStore } from '@renderer/store/ai-service.store'
import { showFailure } from '@renderer/utils/show-failure'
import type { AiServiceRecord } from '@shared/ai/records'
import { AI_SERVICE_KINDS } from '@shared/ai/service-kinds'
import { I18nKey } from '@shared/i18n/keys'
import { AiServiceType } from '@shared/types/enums'
import { deepEqual } from '@shared/utils/deep-equal'
import { Bot, ChevronRight, Plus } from 'lucide-react'
import { useEffect, useState } from 'react'
import {
  AI_SERVICE_OPTIONS,
  AiFormFields,
  type AiServiceForm,
  toService,
  valuesForNew,
  valuesOf,
} from './ai-form-fields'
import { AiServiceDetails } from './ai-service-details'
import { AiServiceIcon } from './ai-service-icon'

const texts = I18nKey.settings.aiService

interface ServiceRowProps {
  name: string
  service: AiServiceType
  isInUse: boolean
  onClick: () => void
}

/**
 * Draws the built-in service and the user's own alike. Only the test id sets them apart: the
 * built-in row has one of its own, while all other rows share another.
 */
function ServiceRow({ name, service, isInUse, onClick }: ServiceRowProps) {
  const t = useI18n()
  return (
    <li>
      <button
        type="button"
        data-testid={`settings-ai-service-${service === AiServiceType.Official ? 'official' : 'item'}-trigger`}
        className="qm-motion-highlight -outline-offset-2 flex w-full items-center gap-3 rounded-lg px-3 py-2.5 text-left hover:bg-accent"
        onClick={onClick}
      >
        <AiServiceIcon service={service} />
        <span className="min-w-0 flex-1">
          <span className="block truncate font-medium text-sm">{name}</span>
          <span className="block truncate text-muted-foreground text-xs">{t(AI_SERVICE_KINDS[service].desc)}</span>
        </span>
        {isInUse && (
          <span className="flex shrink-0 items-center gap-1.5 text-success text-xs">
            <span className="size-1.5 rounded-full bg-success" />
            {t(I18nKey.common.inUse)}
          </span>
        )}
        <ChevronRight size={16} className="shrink-0 text-muted-foreground" />
      </button>
    </li>
  )
}

function AddButton({ onAdd }: { onAdd: (service: AiServiceType) => void }) {
  const t = useI18n()
  // Custom is the one kind whose label is translated; the others show their enum value unchanged.
  const label = (service: AiServiceType) => (service === AiServiceType.Custom ? t(I18nKey.common.custom) : service)
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        render={
          <QmButton
            size="sm"
            label={texts.addService}
            leftSection={<Plus size={14} />}
            data-testid="settings-ai-service-add-button"
          />
        }
      />
      <DropdownMenuContent align="end">
        {AI_SERVICE_OPTIONS.map((service) => (
          <DropdownMenuItem
            key={service}
            data-testid={`settings-ai-service-option-${service.toLowerCase()}`}
            onClick={() => onAdd(service)}
          >
            <AiServiceIcon service={service} size={18} />
            {label(service)}
          </DropdownMenuItem>
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}

/**
 * Holds the state of the add and edit form. The dialog object is spread into QmDialogForm as
 * props, so its keys must keep the names that component expects.
 */
function useServiceForm() {
  const confirm = useConfirm()
  const { addAiService, updateAiService } = useAiServiceStore((store) => store.actions)
  // These values do three jobs: they fill the form, serve as the baseline for the check on unsaved
  // changes, and carry the savedId that tells an edit from an addition. They need a valid kind
  // before the first opening too, because the dialog's title is looked up by it on each render.
  const [values, setValues] = useState(valuesForNew(AiServiceType.Custom))
  const [isOpen, setOpen] = useState(false)
  return {
    open(next: AiServiceForm) {
      setValues(next)
      setOpen(true)
    },
    dialog: {
      opened: isOpen,
      setOpen,
      initialValues: values,
      // Resolves to true when the store has saved and to false when it rejects. The rejection is
      // shown here, so the caller has just the boolean to deal with.
      async onSubmit(form: AiServiceForm): Promise<boolean> {
        const service = toService(form)
        // The id comes from the values the form was opened with, not from the submitted ones. With
        // a savedId that service is updated; without one a new service is added.
        const { savedId } = values
        const saved = savedId ? updateAiService(savedId, service) : addAiService(service)
        return saved.then(
          () => true,
          (error) => {
            showFailure(error)
            return false
          },
        )
      },
      // Decides whether the dialog may close. A letter typed and deleted again leaves equal
      // values, so nothing is asked; null values count as unchanged as well.
      async onBeforeClose({ currentValues }: { currentValues: AiServiceForm | null }) {
        const isUnchanged = !currentValues || deepEqual(currentValues, values)
        // The question appears only if the left side is false, and its answer then becomes the
        // result.
        return isUnchanged || confirm(DISCARD_CHANGES)
      },
    },
  }
}

/** The AI services that can answer: the user's own, and the built-in one where there is an account. */
export function SettingAiService() {
  const t = useI18n()
  const aiServices = useAiServiceStore((store) => store.aiServices)
  // An empty value marks the built-in service as the one in use; otherwise the row with the same
  // id gets the mark.
  const inUse = useAiServiceStore((store) => store.aiService)
  const { loadList } = useAiServiceStore((store) => store.actions)
  const form = useServiceForm()
  /** Null for the built-in service. It stays while the dialog fades out. */
  const [detail, setDetail] = useState<AiServiceRecord | null>(null)
  // Kept apart from the detail because null there already stands for the built-in service and
  // cannot also mean closed.
  const [isDetailOpen, setIsDetailOpen] = useState(false)
  const hasOwnService = CONFIG.hasAccount
  useEffect(() => {
    loadList().catch(showFailure)
  }, [loadList])

  // Passing null shows the built-in service. Closing touches only the open flag, so the detail is
  // replaced here at the next opening and not before.
  function showDetails(service: AiServiceRecord | null): void {
    setDetail(service)
    setIsDetailOpen(true)
  }

  // Each addition starts from fresh values for the chosen kind, so nothing typed in an earlier
  // form is carried over.
  const add = (service: AiServiceType) => form.open(valuesForNew(service))
  // With an account the built-in row is there even if the user has added nothing, so the empty
  // state needs both conditions.
  const isEmpty = !hasOwnService && aiServices.length === 0
  return (
    <div className="space-y-4">
      <div className="flex flex-wrap items-start justify-between gap-x-6 gap-y-3">
        <p className="max-w-prose flex-1 basis-48 text-pretty text-muted-foreground text-xs leading-relaxed">
          {t(hasOwnService ? texts.desc : texts.descWithoutAccount)}
        </p>
        <AddButton onAdd={add} />
      </div>
      {isEmpty ? (
        <DialogEmptyState icon={<Bot size={26} strokeWidth={1.5} />} title={t(texts.empty)} />
      ) : (
        <ul className="space-y-0.5 rounded-xl border p-1.5">
          {hasOwnService && (
            <ServiceRow
              name={t(texts.services.official.name)}
              service={AiServiceType.Official}
              isInUse={!inUse}
              onClick={() => showDetails(null)}
            />
          )}
          {aiServices.map((service) => (
            <ServiceRow
              key={service.id}
              name={service.name}
              service={service.service}
              isInUse={inUse?.id === service.id}
              onClick={() => showDetails(service)}
            />
          ))}
        </ul>
      )}
      <AiServiceDetails
        service={detail}
        opened={isDetailOpen}
        onClose={() => setIsDetailOpen(false)}
        onEdit={(service) => {
          // The details close in the same step in which the form opens, so that the two dialogs
          // are not open on top of each other.
          setIsDetailOpen(false)
          // Turns the stored record into form values, which also become the baseline for the check
          // on closing.
          form.open(valuesOf(service))
        }}
      />
      <QmDialogForm<AiServiceForm>
        {...form.dialog}
        title={AI_SERVICE_KINDS[form.dialog.initialValues.service].name}
        fields={AiFormFields}
        submitButtonTestId="settings-ai-service-submit-button"
      />
    </div>
  )
}
