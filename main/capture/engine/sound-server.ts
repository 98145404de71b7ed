import { Command } from '@main/core/command'
import { tryGetErrorMessage } from '@shared/log/errors'

/** Start-up waits for the answer, which takes seconds on a busy computer. Only a server that hangs takes longer. */
const PATIENCE_MS = 10_000

/** Why nothing can be recorded from the sound server; nothing when it can. */
let fault: string | undefined = 'The sound server was not asked yet'

export const soundServerFault = () => fault

/** Asked once, at start-up: an answer decides how everything is captured until the application ends. */
export async function askSoundServer(): Promise<void> {
  fault = await findFault()
}

/** Whether it answers at this moment. One that was there at start-up can go later. */
export const soundServerAnswers = async (): Promise<boolean> => !(await findFault())

async function findFault(): Promise<string | undefined> {
  const run = await Command.shared.getProcessRunner('SOUND-SERVER', { ignoreErrorFn: () => true })
  try {
    const options = { timeout: PATIENCE_MS }
    await Promise.all([run('parec', ['--version'], options), run('pactl', ['info'], options)])
    return undefined
  } catch (error) {
    return tryGetErrorMessage(error)
  }
}
