import { isRecord } from '@shared/utils/is-record'
import type { ParamPatch } from './patch-rules'

/** Lays a patch over the values. Groups are merged, so that a change of one member keeps the others. */
export function withPatch<Values extends object>(values: Values, patch: ParamPatch): Values {
  const current = values as Record<string, unknown>
  const merged = Object.entries(patch).map(([key, value]) => {
    const old = current[key]
    return [key, isRecord(value) && isRecord(old) ? { ...old, ...value } : value]
  })
  return { ...values, ...Object.fromEntries(merged), ...vadModeFor(patch, current) }
}

/** Where the form has a choice of detectors, that choice decides, and "use voice detection" alone would change nothing. */
function vadModeFor({ useVad, vadMode }: ParamPatch, current: Record<string, unknown>) {
  if (typeof useVad !== 'boolean' || vadMode !== undefined || !('vadMode' in current)) return {}
  const isOn = (current.vadMode ?? 'off') !== 'off'
  return isOn === useVad ? {} : { vadMode: useVad ? 'silero' : 'off' }
}
