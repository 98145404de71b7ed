/** What this machine is made of. The four lists have an entry for each graphics adapter. */
export interface SystemInfo {
  system: { manufacturer: string; model: string; version: string; type?: string }
  cpu: {
    manufacturer: string
    brand: string
    physicalCores: number
    cores: number
    processors: number
    speed: number
    speedMax: number
  }
  /** In whole GiB. */
  memory: number
  /** `vram` is in MB. */
  gpu: { vendor: string[]; bus: string[]; model: string[]; vram: (number | null)[] }
  os: { platform: string; release: string; arch: string }
  deviceId: string
}
