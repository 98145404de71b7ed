import { isRecord } from '@shared/utils/is-record'

/** The value at a path such as "strategy.bestOf", or nothing when a step is missing. */
export function getNestedValue(values: unknown, path: string): unknown {
  return path.split('.').reduce((record, name) => (isRecord(record) ? record[name] : undefined), values)
}

/** Copies the records on the path and shares all others; the input stays as it is. */
export function setNestedValue<Values extends object>(values: Values, path: string, value: unknown): Values {
  const dot = path.indexOf('.')
  if (dot < 0) return { ...values, [path]: value }
  const name = path.slice(0, dot)
  const inner = getNestedValue(values, name)
  return { ...values, [name]: setNestedValue(isRecord(inner) ? inner : {}, path.slice(dot + 1), value) }
}
