export const updater = {}
