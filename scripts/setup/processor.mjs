import { existsSync, readFileSync } from 'node:fs'
import { cpus } from 'node:os'

const FACTS = '/proc/cpuinfo'
/** A newer kernel names more features, but hardly more of these. */
const INSTRUCTIONS = /\b(?:sse|avx|amx|fma|f16c|bmi|asimd|sve|i8mm|bf16)\w*/g

/** The speech engine uses every instruction of this processor, and a disk may move to another computer. */
export function describeProcessor() {
  const facts = existsSync(FACTS) ? readFileSync(FACTS, 'utf8') : ''
  const features = /^(?:flags|Features)\s*:.*$/m.exec(facts)?.[0]
  return [process.arch, cpus()[0]?.model, features?.match(INSTRUCTIONS)]
}
