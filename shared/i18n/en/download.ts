export const download = {}
