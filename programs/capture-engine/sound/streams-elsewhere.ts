import { type Listed, list } from './sound-server'

interface Output extends Listed {
  name: string
  driver: string
  mute: boolean
  flags: string[]
  volume: Record<string, { value: number }>
}
type Stream = Listed & { sink: number }

interface Everything {
  sinks: Output[]
  /** The name of the output that a monitor belongs to. */
  sources: (Listed & { monitor_source: string })[]
  sink_inputs: Stream[]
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

/** PulseAudio mutes and turns down an output's recording with it; PipeWire does so only where it is told to. */
function isSilenced({ mute, flags, volume, driver, properties }: Output): boolean {
  if (driver === 'PipeWire' && properties?.['monitor.channel-volumes'] !== 'true') return false
  // A volume without decibels is all the device's own, and changes nothing before it.
  return mute || (flags.includes('DECIBEL_VOLUME') && Object.values(volume).every(({ value }) => value === 0))
}

/** Tells of each stream whether it is a program's and not heard at `heard`, not even by way of effects and loopbacks. */
export async function findStreamsElsewhere(heard: string): Promise<Map<number, boolean>> {
  const everything = await list<Everything>()
  /** Loopbacks may go in a circle. */
  const isHeard = (output: Output, passed: Output[] = []): boolean => {
    if (output.name === heard) return !isSilenced(output)
    const exits = exitsOf(output, everything)
    // One that is no device may pass on its sound unseen, as EasyEffects does: to the default output, as a rule.
    if (exits.length === 0) return !output.properties?.['device.api']
    return exits.some((exit) => !passed.includes(exit) && isHeard(exit, [...passed, output]))
  }
  const unheard = everything.sinks.filter((output) => !isHeard(output)).map(({ index }) => index)
  const isElsewhere = (stream: Stream) => !filterOf(stream) && unheard.includes(stream.sink)
  return new Map(everything.sink_inputs.map((stream) => [stream.index, isElsewhere(stream)]))
}
