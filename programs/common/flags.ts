/** A mistake on the command line, as opposed to a failure of the work itself. */
export class UsageError extends Error {}

/**
 * A command line of `--name value` pairs and bare switches.
 * Reading a flag ticks it off, so that `unread` can tell which ones had no effect.
 */
export class Flags {
  private readonly values = new Map<string, string>()
  private readonly read = new Set<string>()

  /** `switches` names the flags that take no value; every other flag takes the next argument, whatever it looks like. */
  constructor(args: readonly string[], switches: readonly string[] = []) {
    for (let index = 0; index < args.length; index++) {
      const name = args[index] as string
      if (!name.startsWith('-')) throw new UsageError(`Unexpected argument: ${name}`)
      const value = switches.includes(name) ? '' : args[++index]
      if (value === undefined) throw new UsageError(`${name} needs a value`)
      this.values.set(name, value)
    }
  }

  text(name: string): string | undefined {
    this.read.add(name)
    return this.values.get(name)
  }

  has(name: string): boolean {
    return this.text(name) !== undefined
  }

  required(name: string): string {
    const value = this.text(name)
    if (!value) throw new UsageError(`${name} is required`)
    return value
  }

  number(name: string): number | undefined {
    const text = this.text(name)
    if (text === undefined) return undefined
    if (text.trim() === '' || !Number.isFinite(Number(text)))
      throw new UsageError(`${name} needs a number, not "${text}"`)
    return Number(text)
  }

  oneOf<const Choice extends string>(name: string, choices: readonly Choice[]): Choice | undefined {
    const text = this.text(name)
    if (text === undefined || choices.includes(text as Choice)) return text as Choice | undefined
    throw new UsageError(`${name} must be one of ${choices.join(', ')}, not "${text}"`)
  }

  unread(): string[] {
    return [...this.values.keys()].filter((name) => !this.read.has(name))
  }
}
