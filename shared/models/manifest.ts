import { decimal } from '@shared/utils/decimal'
import type { ModelSource } from './locations'

export type ModelBadge = 'recommended' | 'fast' | 'compact' | 'high-quality' | 'chinese' | 'new' | 'unverified'

export const MODEL_BADGE_LABEL_KEYS = {
  recommended: 'settings.recommendation.badges.modelRecommended',
  fast: 'settings.recommendation.badges.modelFast',
  compact: 'settings.recommendation.badges.modelCompact',
  'high-quality': 'settings.recommendation.badges.modelHighQuality',
  chinese: 'settings.recommendation.badges.modelChinese',
  new: 'settings.recommendation.badges.modelNew',
  unverified: 'settings.recommendation.badges.unverified',
} as const satisfies Record<ModelBadge, string>

export enum ModelStatus {
  Active = 'active',
  Deprecated = 'deprecated',
  Hidden = 'hidden',
}

export interface ModelManifestEntry {
  /** Whisper entries have ids of their own ("tiny-en"); `appFileName` ties them to their model. */
  id: string
  platform?: 'mac' | 'win'
  /** A translation key, or a plain name that shows as written. */
  title: string
  desc?: string
  engine: string
  arch?: string
  downloadFileName: string
  appFileName?: string
  appDirName?: string
  sizeBytes?: number
  sha256?: string
  /** In order of preference. */
  sources: ModelSource[]
  status: ModelStatus
  badges?: ModelBadge[]
  platformCapabilities?: { windows: { requiresCoreML: boolean }; macOS: { requiresCoreML: boolean } }
}

/** Download facts of one family of models. A manifest updates the catalogue's models; it never adds one. */
export interface ModelManifest {
  version: string
  updatedAt: string
  models: ModelManifestEntry[]
}

/** Headers in which a source may declare its file's SHA-256, in order of preference. */
export const HEADER_SHA256_KEYS = ['x-checksum-sha256', 'x-sha256', 'x-amz-meta-sha256'] as const

export function formatFileSize(bytes: number): string {
  const megabytes = bytes / 1_048_576
  return megabytes >= 1024 ? `${decimal(megabytes / 1024, 1)} GB` : `${decimal(megabytes, 1)} MB`
}
