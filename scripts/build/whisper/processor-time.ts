import { execa, type Options } from 'execa'

/** Runs a program under a Unix shell, which tells how many seconds it kept processors busy. */
export async function runWithProcessorTime(program: string, args: readonly string[], options: Options = {}) {
  const { stdout } = await execa('sh', ['-c', '"$0" "$@" && times', program, ...args], { ...options, lines: false })
  const lines = String(stdout).split('\n')
  // The last line has the children's time, for their own code and in the system: "1m2.34s 0m0.56s".
  const times = [...(lines.at(-1) ?? '').matchAll(/(\d+)m([\d.]+)s/g)]
  return {
    stdout: lines.slice(0, -2).join('\n'),
    seconds: times.reduce((sum, [, minutes, rest]) => sum + 60 * Number(minutes) + Number(rest), 0),
  }
}
