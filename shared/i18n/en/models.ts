/**
 * Holds no texts, but `en` imports this name, so the export has to stay for the key `models` to
 * exist.
 */
export const models = {}
