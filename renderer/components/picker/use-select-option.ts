import { OBS_LOGGER } from '@renderer/services/log'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react'
import { translateNode, useI18n } from '../text/use-i18n'
import type { ComboboxData } from './combobox-data'

export interface OptionLoadResult {
  data: ComboboxData
  /** Hides the reload button. */
  onlyLoadOneTime?: boolean
  /** What went wrong, although there are options. */
  error?: string
}

export interface OptionSource {
  data?: ComboboxData
  /** Runs at the start when there is no `data`, and, as the user asked for it, at each click of the reload button. */
  dataBy?: (isAsked: boolean) => Promise<OptionLoadResult>
  /** Shown for a failure that has no message of its own. */
  dataByError?: string
  loadDataLabel?: string
  error?: ReactNode
}

/** Empty for a failure that carries no message, where the text form of the value would tell the user nothing. */
function ownMessage(failure: unknown): string {
  const message = tryGetErrorMessage(failure)
  return typeof failure === 'string' || message !== String(failure) ? message : ''
}

export function useSelectOption({ data, dataBy, dataByError, error }: OptionSource) {
  const t = useI18n()
  const [options, setOptions] = useState(data)
  const [isLoadingData, setIsLoadingData] = useState(false)
  const [onlyLoadOneTime, setOnlyLoadOneTime] = useState(data !== undefined || !dataBy)
  const [failure, setFailure] = useState<string>()
  const latestLoad = useRef(0)

  const [followed, setFollowed] = useState(data)
  if (followed !== data) {
    setFollowed(data)
    if (data) setOptions(data)
  }

  async function loadData(isAsked = true) {
    const load = ++latestLoad.current
    setFailure(undefined)
    setIsLoadingData(true)
    try {
      const result: Partial<OptionLoadResult> = dataBy ? await dataBy(isAsked) : { data, onlyLoadOneTime: true }
      if (load !== latestLoad.current) return
      setOptions(result.data)
      setFailure(result.error)
      setOnlyLoadOneTime(Boolean(result.onlyLoadOneTime))
    } catch (thrown) {
      const extra = { error: tryGetErrorMessage(thrown) }
      OBS_LOGGER.warn({ event: 'qm-select.options.load', message: 'Failed to load select options', extra })
      if (load !== latestLoad.current) return
      setFailure(ownMessage(thrown) || dataByError || I18nKey.error.getListDataFailed)
      setOnlyLoadOneTime(false)
    }
    setIsLoadingData(false)
  }

  const loadIfEmpty = useEffectEvent(() => {
    if (!options?.length) void loadData(false)
  })
  useEffect(() => {
    if (!data) loadIfEmpty()
  }, [data])

  return { options, loadData, isLoadingData, onlyLoadOneTime, error: translateNode(t, failure ?? error) }
}
