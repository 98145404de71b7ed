import { ipcAction } from '@renderer/ipc/action'
import { registerPendingSaves } from '@renderer/services/pending-saves'
import { useTranslationStore } from '@renderer/store/translation.store'
import { showFailure } from '@renderer/utils/show-failure'
import { isApiKeyRequiredService, type KeyedService, type TranslateService } from '@shared/translation/services'
import { useEffect, useRef, useState } from 'react'

interface Field {
  service: KeyedService
  text: string
  /** False for a stored key that is only looked at. */
  isEdited: boolean
}

/**
 * The key field of the chosen service. A stored key stays in the main process until the user asks to see it, and an
 * untouched field keeps it.
 */
export function useServiceKey() {
  const service = useTranslationStore((store) => store.translateService)
  const fingerprints = useTranslationStore((store) => store.keyFingerprints)
  const { storeServiceKey, reloadServiceKeys } = useTranslationStore((store) => store.actions)
  const [field, setField] = useState<Field>()
  /** The key of another service is hidden again. */
  const [shownService, setShownService] = useState<TranslateService>()
  const saving = useRef<Promise<unknown>>(Promise.resolve())

  const isShown = shownService === service
  const isNeeded = isApiKeyRequiredService(service)
  const current = field?.service === service ? field : undefined
  const isStored = isNeeded && Boolean(fingerprints[service])

  /**
   * Stores what was typed. Settles when the main process has it; until then the field keeps it, or a button that needs
   * the key would go off under the click that left the field.
   */
  function commit(): Promise<unknown> {
    if (!field?.isEdited) return saving.current
    const sent = { ...field, isEdited: false }
    const replaceSent = (next?: Field) => setField((latest) => (latest === sent ? next : latest))
    setField(sent)
    saving.current = storeServiceKey(field.service, field.text).then(
      () => replaceSent(isShown ? sent : undefined),
      (error) => {
        replaceSent(field)
        showFailure(error)
      },
    )
    return saving.current
  }

  const latestCommit = useRef(commit)
  latestCommit.current = commit
  useEffect(() => registerPendingSaves(() => latestCommit.current()), [])
  // Closing the dialog with the keyboard leaves no field first.
  useEffect(() => () => void latestCommit.current(), [])
  useEffect(() => void reloadServiceKeys().catch(showFailure), [reloadServiceKeys])

  const read = async () => current?.text ?? (isNeeded ? ipcAction.translator.readServiceKey(service) : '')

  async function toggleShown(): Promise<void> {
    if (isShown && !current?.isEdited) setField(undefined)
    if (!isShown && !current && isNeeded) setField({ service, text: await read(), isEdited: false })
    setShownService(isShown ? undefined : service)
  }

  function type(text: string): void {
    if (!isNeeded) return
    // Only a key that can be seen is removed by emptying the field: a slip of the finger must not cost a hidden one.
    setField(text || isShown ? { service, text, isEdited: true } : undefined)
  }

  return {
    isNeeded,
    isStored,
    /** Whether a translation may start, as far as the key goes. */
    isUsable: !isNeeded || (current ? current.text.trim() !== '' : isStored),
    text: current?.text ?? '',
    isShown,
    toggleShown,
    type,
    commit,
    read,
  }
}

export type ServiceKey = ReturnType<typeof useServiceKey>
