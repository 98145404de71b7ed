import type { Sender } from '@platform'

type Method = (...args: never[]) => unknown

/** The names of the methods whose last parameter is, or is not, the `Sender`. */
type MethodNames<Owner, WantsSender extends boolean> = {
  [Name in keyof Owner & string]: Owner[Name] extends (...args: infer Args) => unknown
    ? (Args extends [...unknown[], infer Last] ? ([Last] extends [Sender] ? true : false) : false) extends WantsSender
      ? Name
      : never
    : never
}[keyof Owner & string]

/** One thing that a page may call. `signature` exists only as a type. */
export interface Operation<Signature = Method> {
  call(args: unknown[], sender: Sender): unknown
  signature?: Signature
}

export type Registry = Record<string, Record<string, Operation>>

/** Marks a method whose last parameter is the calling page. Its other parameters must have no default values. */
export function withSender<Name extends string>(name: Name): { withSender: Name } {
  return { withSender: name }
}

type NameOf<Entry> = Entry extends { withSender: infer Name } ? Name : Entry

/** Offers the named methods of `owner` to pages, and nothing else of it. */
export function group<
  Owner extends object,
  const Entries extends (MethodNames<Owner, false> | { withSender: MethodNames<Owner, true> })[],
>(owner: Owner, ...entries: Entries): { [Name in NameOf<Entries[number]> & keyof Owner]: Operation<Owner[Name]> } {
  const operations = entries.map((entry: string | { withSender: string }) => {
    const name = typeof entry === 'string' ? entry : entry.withSender
    const call: Operation['call'] = (args, sender) => {
      const method: Method = Reflect.get(owner, name) as Method
      if (typeof entry === 'string') return Reflect.apply(method, owner, args)
      // The sender keeps its own place, however many arguments the page left out or added.
      const pageArgs = Array.from({ length: method.length - 1 }, (_, index) => args[index])
      return Reflect.apply(method, owner, [...pageArgs, sender])
    }
    return [name, { call }]
  })
  return Object.fromEntries(operations)
}

type PageArguments<Args extends unknown[]> = Args extends [...infer Page, infer Last]
  ? [Last] extends [Sender]
    ? Page
    : Args
  : Args

/** A registry as pages see it: every operation is asynchronous, and none takes the sender. */
export type PageCalls<Groups> = {
  [Group in keyof Groups]: {
    [Name in keyof Groups[Group]]: Groups[Group][Name] extends Operation<(...args: infer Args) => infer Result>
      ? (...args: PageArguments<Args>) => Promise<Awaited<Result>>
      : never
  }
}
