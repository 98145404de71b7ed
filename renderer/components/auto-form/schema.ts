/*
 * Reads a Zod schema as the plan of a form: which fields there are, what they are called, which
 * input suits them and what they start with. A field's type is often wrapped, as optional or with
 * a default, so the functions go through `layersOf` to look either at the innermost schema or for
 * a certain wrapper. `convertNumbers` works in the other direction and prepares the form's values
 * for validation. Schemas and values passed in are not changed.
 */
import {
  ZodArray,
  ZodDefault,
  ZodEnum,
  ZodNullable,
  ZodNumber,
  ZodObject,
  ZodOptional,
  ZodPipe,
  type ZodType,
} from 'zod'
import type { FieldConfig, FieldConfigItem, InputKind } from './field-config'

function inside(schema: ZodType): ZodType | undefined {
  // A pipe is followed to its input side, because the form edits what goes in.
  // `z.string().transform(...)` is thus treated as a string.
  if (schema instanceof ZodPipe) return schema.in as ZodType
  return 'innerType' in schema.def ? (schema.def.innerType as ZodType) : undefined
}

/** The schema and everything that it wraps, from the outside in. */
function layersOf(schema: ZodType): ZodType[] {
  const inner = inside(schema)
  // For `z.string().optional().default('a')` this gives the default, the optional and the string,
  // in that order.
  return inner ? [schema, ...layersOf(inner)] : [schema]
}

export const getBaseSchema = (schema: ZodType): ZodType => layersOf(schema).at(-1) ?? schema

export function fieldsOfObject(schema: ZodType | undefined): [name: string, schema: ZodType][] {
  const base = schema && getBaseSchema(schema)
  return base instanceof ZodObject ? Object.entries(base.shape) : []
}

export function elementOf(schema: ZodType): ZodType | undefined {
  const base = getBaseSchema(schema)
  return base instanceof ZodArray ? (base.element as ZodType) : undefined
}

export function enumValuesOf(schema: ZodType): (string | number)[] {
  const base = getBaseSchema(schema)
  return base instanceof ZodEnum ? base.options : []
}

const DEFAULT_KINDS: Record<string, InputKind> = { boolean: 'checkbox', date: 'date', enum: 'select', number: 'number' }

/**
 * A type without an entry, such as a string, gets the plain text input.
 */
export const defaultInputKind = (schema: ZodType): InputKind => DEFAULT_KINDS[getBaseSchema(schema).type] ?? 'fallback'

/** "newCategory" and "new_category" both read "New Category". */
export function beautifyObjectName(name: string): string {
  // A digit counts as lower case and a run of capitals stays whole: "mp3File" reads "Mp3 File" and
  // "apiURL" reads "Api URL".
  const words = name.replace(/([a-z\d])([A-Z])/g, '$1 $2').split(/[\s_-]+/)
  return words.map((word) => word.charAt(0).toUpperCase() + word.slice(1)).join(' ')
}

export function labelOf(name: string, schema: ZodType): string {
  // The outermost description wins, so a wrapper can rename the field that it wraps.
  return layersOf(schema).find((layer) => layer.description)?.description ?? beautifyObjectName(name)
}

export function getDefaultValues(schema: ZodType, fieldConfig: FieldConfig = {}): Record<string, unknown> {
  const defaults: Record<string, unknown> = {}
  for (const [name, field] of fieldsOfObject(schema)) {
    const { inputProps } = (fieldConfig[name] ?? {}) as FieldConfigItem
    const declared = layersOf(field).find((layer) => layer instanceof ZodDefault)?.def.defaultValue
    // A configured default is shown in the control, so it must be what is submitted too.
    const own = (declared ?? '') === '' && inputProps?.defaultValue !== undefined ? inputProps.defaultValue : declared
    // An object gets a record even if none of its fields has a default. A missing inner value is
    // then reported at that inner field, where there is a control, and not at the object.
    const value =
      getBaseSchema(field) instanceof ZodObject ? getDefaultValues(field, fieldConfig[name] as FieldConfig) : own
    if (value !== undefined) defaults[name] = value
  }
  return defaults
}

/**
 * A number without a limit reports an infinite one, which is no use as an attribute.
 * `z.number().max(8)` gives `max` 8 and leaves `min` undefined.
 */
const bound = (value: number | null) => (value !== null && Number.isFinite(value) ? value : undefined)

/** The schema's constraints as attributes of an input. No lengths: those would cut a pasted text without a word. */
export function inputAttributesOf(schema: ZodType) {
  const base = getBaseSchema(schema)
  return {
    required: !layersOf(schema).some((layer) => layer instanceof ZodOptional || layer instanceof ZodNullable),
    ...(base instanceof ZodNumber && { min: bound(base.minValue), max: bound(base.maxValue) }),
  }
}

/** Number fields hold the text as typed; the schema gets numbers. An emptied field counts as 0. */
export function convertNumbers(schema: ZodType | undefined, value: unknown): unknown {
  if (!schema) return value
  // "4" becomes 4 for a number field, however it is wrapped, while a text field keeps "4". Text
  // that is no number becomes NaN, which the schema refuses.
  if (typeof value === 'string') return getBaseSchema(schema) instanceof ZodNumber ? Number(value) : value
  if (Array.isArray(value)) return value.map((entry) => convertNumbers(elementOf(schema), entry))
  const fields = fieldsOfObject(schema)
  if (fields.length > 0 && typeof value === 'object' && value !== null) {
    const converted = fields.map(([name, field]) => [name, convertNumbers(field, Reflect.get(value, name))])
    // Keys that the schema does not know survive through the spread. Undefined results are left
    // out, so that absent fields stay absent.
    return { ...value, ...Object.fromEntries(converted.filter(([, inner]) => inner !== undefined)) }
  }
  // This tests the schema itself and not its base: a bare number without a value becomes 0, but an
  // optional one stays undefined and one with a default still gets it.
  return value === undefined && schema instanceof ZodNumber ? 0 : value
}
