import type { XServer } from '@platform/linux/x11-server'
import { FIRST_CODE } from './keyboard'
import { symbolOf } from './symbols'

export interface Stroke {
  code: number
  isShifted: boolean
}

const PER_KEY = 2

/** Neighbours together: each change of the keyboard costs the window manager time, however many keys it has. */
function inRuns(codes: readonly number[]): number[][] {
  const runs: number[][] = []
  for (const code of codes) {
    const last = runs.at(-1)
    if (last?.at(-1) === code - 1) last.push(code)
    else runs.push([code])
  }
  return runs.sort((one, other) => other.length - one.length)
}

/** Gives characters that the layout lacks to keys that nobody has. */
export class SpareKeys {
  private lent: number[] = []

  constructor(private readonly x: XServer) {}

  /** Answers nothing when there are more characters than room. */
  lend(characters: readonly string[], map: readonly number[][]): Map<string, Stroke> | undefined {
    // The first code is one that some programs take for no key at all.
    const spare = map.flatMap((symbols, index) => (index > 0 && !symbols.some(Boolean) ? [FIRST_CODE + index] : []))
    if (characters.length > spare.length * PER_KEY) return undefined
    const needed = Math.ceil(characters.length / PER_KEY)
    const codes = inRuns(spare).flat().slice(0, needed)
    const strokes = new Map<string, Stroke>()
    const symbols = new Map<number, number[]>()
    for (const [index, code] of codes.entries()) {
      const [plain = '', shifted = plain] = characters.slice(index * PER_KEY, (index + 1) * PER_KEY)
      strokes.set(shifted, { code, isShifted: true })
      strokes.set(plain, { code, isShifted: false })
      // A capital letter alone would be taken for the shifted half of a pair.
      symbols.set(code, [symbolOf(plain), symbolOf(shifted)])
    }
    this.lent = codes
    // Should this program be killed, the next one finds them there.
    this.x.write(this.x.root, '_QM_LENT_KEYS', 'CARDINAL', codes)
    this.change(codes, (code) => symbols.get(code) ?? [0, 0])
    return strokes
  }

  giveBack(): void {
    if (this.lent.length === 0) return
    this.change(this.lent, () => [0, 0])
    this.x.client.DeleteProperty(this.x.root, this.x.atoms._QM_LENT_KEYS)
    this.lent = []
  }

  /** Gives back what a killed program had lent. */
  async recover(): Promise<void> {
    this.lent = await this.x.readNumbers(this.x.root, '_QM_LENT_KEYS')
    this.giveBack()
  }

  private change(codes: readonly number[], symbolsOf: (code: number) => number[]): void {
    for (const run of inRuns([...codes].sort((one, other) => one - other))) {
      this.x.client.ChangeKeyboardMapping(run[0] ?? 0, PER_KEY, run.flatMap(symbolsOf))
    }
  }
}
