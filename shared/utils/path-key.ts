import { isRecord } from './is-record'

export type PathKeys<Shape> = {
  readonly [Name in keyof Shape]-?: NonNullable<Shape[Name]> extends string | number | boolean | readonly unknown[]
    ? string
    : PathKeys<NonNullable<Shape[Name]>>
}

/** A record of the same shape whose every leaf is its own dotted path. Lists and absent values are leaves. */
export function generatePathKey<Shape extends object>(shape: Shape, prefix = ''): PathKeys<Shape> {
  const paths = Object.entries(shape).map(([name, value]) => {
    return [name, isRecord(value) ? generatePathKey(value, `${prefix}${name}.`) : prefix + name]
  })
  return Object.fromEntries(paths)
}
