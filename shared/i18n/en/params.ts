/**
 * An empty group that `en` imports by name, which keeps the key `params` present although it has
 * no texts.
 */
export const params = {}
