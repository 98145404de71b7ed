export const runningHistory = {}
