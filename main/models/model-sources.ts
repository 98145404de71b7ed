/*
 * Decides by origin whether an address belongs to a place that models are downloaded from.
 */
import { CONFIG } from '@main/core/config'
import { COMMUNITY_GGML_URL, MODEL_HUB_URL } from '@shared/models/locations'
import { isPublisherAddress } from '@shared/models/publishers'
import { realtimeModelManifestService, whisperModelManifestService } from './manifests/manifest-service'

const originOf = (address: string) => (URL.canParse(address) ? new URL(address).origin : undefined)

/** Whether models lie there: what a page could have fetched from elsewhere, it could also read. */
export function isModelSource(address: string): boolean {
  if (isPublisherAddress(address)) return true
  const origin = originOf(address)
  const models = [whisperModelManifestService, realtimeModelManifestService].flatMap((service) =>
    service.getAllModels(),
  )
  const known = [
    MODEL_HUB_URL,
    COMMUNITY_GGML_URL,
    CONFIG.opusMtUrl,
    ...models.flatMap(({ sources }) => sources.map(({ url }) => url)),
  ]
  // Addresses without a real origin, such as `data:` ones, give the text "null" and would
  // otherwise all match each other.
  return origin !== undefined && origin !== 'null' && known.some((source) => originOf(source) === origin)
}
