type Request = (path: string, ...args: unknown[]) => Promise<unknown>

/** A symbol or `then` is never a name: a handle must survive being awaited or inspected. */
function lookup(valueFor: (name: string) => unknown): object {
  return new Proxy({}, { get: (_, name) => (typeof name === 'string' && name !== 'then' ? valueFor(name) : undefined) })
}

/** Turns `proxy.group.method(...args)` into one request. Only the main process knows which names exist. */
export function createRequestProxy<Calls>(request: Request): Calls {
  const call =
    (path: string) =>
    (...args: unknown[]) =>
      request(path, ...args)
  return lookup((group) => lookup((method) => call(`${group}.${method}`))) as Calls
}
