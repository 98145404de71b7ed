/*
 * Draws the picture of an AI service, or a robot in a box of the same size when there is none.
 */
import { CUSTOM_IMAGE_FILES } from '@renderer/config/resources'
import type { AiServiceType } from '@shared/types/enums'
import { Bot } from 'lucide-react'

/** Only an ornament: the name stands beside it. */
export function AiServiceIcon({ service, size = 32 }: { service: AiServiceType; size?: number }) {
  const picture = CUSTOM_IMAGE_FILES.aiService[service]
  const box = { width: size, height: size }
  if (picture) return <img src={picture} alt="" style={box} className="shrink-0 rounded-md" />
  // The robot takes 55% of the box, 17.6 pixels at the default size.
  return (
    <span style={box} className="grid shrink-0 place-items-center rounded-md bg-muted text-muted-foreground">
      <Bot size={size * 0.55} />
    </span>
  )
}
