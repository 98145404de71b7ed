/** An answer that the test gives when it chooses. */
export function lateAnswer<Value = void>() {
  let resolve!: (value: Value) => void
  const promise = new Promise<Value>((settle) => {
    resolve = settle
  })
  return { promise, resolve }
}

/** An answer that fails. */
export const refuse = (message: string) => () => Promise.reject(new Error(message))
