import type { ComponentProps, ComponentType, ReactNode } from 'react'
import type { ControllerRenderProps } from 'react-hook-form'
import type { ZodType } from 'zod'

export type InputKind =
  'checkbox' | 'date' | 'select' | 'radio' | 'switch' | 'textarea' | 'number' | 'file' | 'fallback'

export type ControlProps = Omit<ComponentProps<'input'>, 'defaultValue' | 'value' | 'onChange' | 'onBlur'> & {
  defaultValue?: unknown
  /** False hides the label. */
  showLabel?: boolean
  [data: `data-${string}`]: string | undefined
}

export interface FieldConfigItem {
  fieldType?: InputKind | ComponentType<AutoFormFieldProps>
  label?: string
  /** Help under the control. */
  description?: ReactNode
  options?: readonly { value: string; label: string }[]
  inputProps?: ControlProps
  renderParent?: ComponentType<{ children: ReactNode }>
}

/** By field name. The entry of an object or a list is the configuration of its own fields. */
export interface FieldConfig {
  [name: string]: FieldConfigItem | FieldConfig | undefined
}

export interface AutoFormFieldProps {
  field: ControllerRenderProps
  fieldConfigItem: FieldConfigItem
  label: string
  isRequired: boolean
  /** Everything for the control: the schema's constraints, the binding and the configured attributes. */
  fieldProps: Omit<ControlProps, 'showLabel' | 'defaultValue' | 'ref'> & Omit<ControllerRenderProps, 'ref'>
  className?: string
  schema: ZodType
}

export enum DependencyType {
  DISABLES = 0,
  /** Only marks the label; what is valid stays the schema's business. */
  REQUIRES = 1,
  HIDES = 2,
  SETS_OPTIONS = 3,
}

/** Lets the value of one top-level field act on another. */
export interface Dependency {
  sourceField: string
  targetField: string
  type: DependencyType
  when: boolean | ((source: unknown, target: unknown) => boolean)
  options?: (source: unknown, target: unknown) => string[]
}

export function resolveDependencies(
  dependencies: readonly Dependency[],
  name: string,
  values: Record<string, unknown>,
) {
  const met = dependencies.filter(
    ({ targetField, sourceField, when }) =>
      targetField === name && (typeof when === 'function' ? when(values[sourceField], values[name]) : when),
  )
  const lastMet = (type: DependencyType) => met.findLast((dependency) => dependency.type === type)
  const setter = lastMet(DependencyType.SETS_OPTIONS)
  return {
    isDisabled: Boolean(lastMet(DependencyType.DISABLES)),
    isRequired: Boolean(lastMet(DependencyType.REQUIRES)),
    isHidden: Boolean(lastMet(DependencyType.HIDES)),
    options: setter?.options?.(values[setter.sourceField], values[name]),
  }
}
