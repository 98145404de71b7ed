import { useRef } from 'react'
import { type StoreApi, useStore } from 'zustand'

/** Keeps answering the last value, and so spares its screen a redraw, for as long as `isSame` sees no change. */
export function useStableSelector<State, Value>(
  store: StoreApi<State>,
  select: (state: State) => Value,
  isSame: (last: Value, next: Value) => boolean,
): Value {
  const last = useRef<{ value: Value }>(null)
  return useStore(store, (state) => {
    const next = select(state)
    if (!last.current || !(last.current.value === next || isSame(last.current.value, next))) {
      last.current = { value: next }
    }
    return last.current.value
  })
}

export function isSameList<Item>(
  a: readonly Item[],
  b: readonly Item[],
  isSame: (a: Item, b: Item) => boolean,
): boolean {
  return a.length === b.length && a.every((item, index) => item === b[index] || isSame(item, b[index] as Item))
}
