/*
 * Describes the computer through `systeminformation`, which is loaded only when somebody asks. The
 * promise is kept rather than its value, so callers who come during a reading share it.
 */
import type { SystemInfo } from '@shared/types/system-info'

async function readSystemInfo(): Promise<SystemInfo> {
  const { default: reader } = await import('systeminformation')
  const [cpu, memory, graphics, os, system, ids] = await Promise.all([
    reader.cpu(),
    reader.mem(),
    reader.graphics(),
    reader.osInfo(),
    reader.system(),
    reader.uuid(),
  ])
  const { manufacturer, brand, physicalCores, cores, processors, speed, speedMax } = cpu
  // Each list follows the order of the controllers, so equal positions belong to the same GPU.
  const ofEachGpu = <Key extends 'vendor' | 'bus' | 'model' | 'vram'>(key: Key) =>
    graphics.controllers.map((controller) => controller[key])
  // Memory is in GiB, cut to two decimals and then rounded up: 15.5 gives 16, and 16.003 gives 16
  // too, not 17.
  return {
    system: {
      manufacturer: system.manufacturer,
      model: system.model,
      version: system.version,
      ...(system.virtual && { type: 'virtual' }),
    },
    cpu: { manufacturer, brand, physicalCores, cores, processors, speed, speedMax },
    memory: Math.ceil(Number((memory.total / 1024 ** 3).toFixed(2))),
    gpu: { vendor: ofEachGpu('vendor'), bus: ofEachGpu('bus'), model: ofEachGpu('model'), vram: ofEachGpu('vram') },
    os: { platform: os.platform, release: os.release, arch: os.arch },
    deviceId: ids.os,
  }
}

let reading: Promise<SystemInfo> | undefined

/** Read once; a reading that failed is taken again next time. */
export function getSystemInfo(): Promise<SystemInfo> {
  reading ??= readSystemInfo().catch((error) => {
    reading = undefined
    throw error
  })
  return reading
}
