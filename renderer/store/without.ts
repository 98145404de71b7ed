/** A copy of the record that lacks the key. */
export function without<Key extends PropertyKey, Entries extends Partial<Record<Key, unknown>>>(
  entries: Entries,
  key: Key,
): Entries {
  const { [key]: _removed, ...rest } = entries
  return rest as unknown as Entries
}
