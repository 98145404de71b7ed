import { type Listed, list, readServerInfo } from './sound-server'

type Output = Listed & { name: string }

interface Everything {
  sinks: Output[]
  /** The name of the output that a monitor belongs to. */
  sources: (Listed & { monitor_source: string })[]
  sink_inputs: (Listed & { sink: number })[]
  source_outputs: (Listed & { source: number })[]
}

/** The effect or loopback that this is an end of: what goes in at one comes out at the other. None for a program's. */
const filterOf = ({ client, owner_module, properties }: Listed) =>
  properties?.['node.link-group'] ?? (client ? '' : String(owner_module ?? ''))

/** Where effects and loopbacks pass on what comes out of `output`. */
function exitsOf(output: Output, { sinks, sources, sink_inputs, source_outputs }: Everything): Output[] {
  const monitor = sources.find(({ monitor_source }) => monitor_source === output.name)
  const entrances = [output, ...source_outputs.filter(({ source }) => source === monitor?.index)].map(filterOf)
  const streams = sink_inputs.filter((stream) => filterOf(stream) && entrances.includes(filterOf(stream)))
  return sinks.filter(({ index }) => streams.some(({ sink }) => sink === index))
}

/** The streams of programs that are not heard at the default output, not even by way of effects and loopbacks. */
export async function listStreamsElsewhere(): Promise<Set<number>> {
  const [everything, { defaultSink }] = await Promise.all([list<Everything>(), readServerInfo()])
  /** Loopbacks may go in a circle. */
  const isHeard = (output: Output, passed: Output[] = []): boolean => {
    if (output.name === defaultSink) return true
    const exits = exitsOf(output, everything)
    // One that is no device may pass on its sound unseen, as EasyEffects does: to the default output, as a rule.
    if (exits.length === 0) return !output.properties?.['device.api']
    return exits.some((exit) => !passed.includes(exit) && isHeard(exit, [...passed, output]))
  }
  const unheard = everything.sinks.filter((output) => !isHeard(output)).map(({ index }) => index)
  const streams = everything.sink_inputs.filter((stream) => !filterOf(stream) && unheard.includes(stream.sink))
  return new Set(streams.map(({ index }) => index))
}
