import { startTranslator } from '@renderer/services/i18n/i18n'

// Importing this file gives a test the English texts.
startTranslator()
