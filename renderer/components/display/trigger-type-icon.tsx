/*
 * Picks a lucide icon for a trigger type. The platform decides the one for `rightCmd` once, when
 * the module loads.
 */
import { runtimePlatformFlags } from '@shared/runtime-platform'
import { Command, Keyboard, type LucideIcon, Settings, SlidersHorizontal, SquareTerminal } from 'lucide-react'

const ICONS: Record<string, LucideIcon> = {
  rightCmd: runtimePlatformFlags.isMacPlatform ? Command : SquareTerminal,
  rightOption: Settings,
  custom: SlidersHorizontal,
}

/** The picture of the key that starts a dictation. */
export function TriggerTypeIcon({ type, className = 'size-5' }: { type: string; className?: string }) {
  // A type without an entry in the table gets the keyboard.
  const Icon = ICONS[type] ?? Keyboard
  return <Icon className={className} />
}
