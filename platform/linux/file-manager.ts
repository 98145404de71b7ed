/*
 * Asks the desktop's file manager over D-Bus to show a file, and rejects when that call fails.
 */
import { pathToFileURL } from 'node:url'
import type { Bus } from './bus'

const NAME = 'org.freedesktop.FileManager1'

export function revealInFileManager(bus: Bus, file: string): Promise<void> {
  const manager = { destination: NAME, path: '/org/freedesktop/FileManager1', interface: NAME }
  return bus.call(manager, 'ShowItems', 'ass', [pathToFileURL(file).href], '')
}
