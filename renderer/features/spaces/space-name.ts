import type { Translate } from '@renderer/components/text/use-i18n'
import { I18nKey } from '@shared/i18n/keys'
import type { Space } from '@shared/types/records'

/** The default space's stored name is never shown: it has one in every language. */
export const spaceDisplayName = (space: Space, t: Translate): string =>
  space.isDefault ? t(I18nKey.space.defaultWorkspace) : space.name
