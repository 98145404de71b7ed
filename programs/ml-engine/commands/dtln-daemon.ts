/*
 * Cleans live sound: each audio packet of the session goes through one Dtln, which can hold sound
 * back from packet to packet until a reset. The ready message is sent only once that Dtln exists,
 * and packets are handled one at a time.
 */
import {
  bytesOfSamples,
  encodePacket,
  MSG_TYPE_AUDIO,
  MSG_TYPE_CONTROL,
  samplesOfBytes,
} from '@shared/ml-engine/packets'
import { parseRecord } from '@shared/utils/parse-record'
import type { Flags } from '../../common/flags'
import { Dtln } from '../live/dtln'
import { openSession } from '../live/session-input'
import { log, reportUnread, sendControl } from '../output'

/** Answers every audio packet with exactly one, in order: that is all that ties a reply to its request. */
export async function serveDtln(flags: Flags): Promise<void> {
  const models = [flags.required('--model1'), flags.required('--model2')] as const
  reportUnread(flags)
  const packets = await openSession()
  const dtln = new Dtln(...models)
  sendControl({ type: 'ready' })

  for await (const { type, payload } of packets) {
    const command = type === MSG_TYPE_CONTROL ? parseRecord(payload)?.type : undefined
    if (command === 'quit') return
    if (command === 'reset') {
      // What drain gives back is discarded, so sound held from before the reset reaches no later
      // answer.
      dtln.drain()
      sendControl({ type: 'reset_done' })
    } else if (type === MSG_TYPE_AUDIO) {
      process.stdout.write(encodePacket(MSG_TYPE_AUDIO, bytesOfSamples(dtln.process(samplesOfBytes(payload)))))
    } else {
      log('WARN', `Unknown packet of type ${type}`)
    }
  }
}
