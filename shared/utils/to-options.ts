/** The options of a picker from an enum, in its order. Its member names are the labels, or else the values. @public */
export function toOptions<Value extends string>(
  members: Record<string, Value>,
  keyIsLabel = true,
): { label: string; value: string }[] {
  return Object.entries(members).map(([key, value]) =>
    keyIsLabel ? { label: key, value } : { label: value, value: key },
  )
}
