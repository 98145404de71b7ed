export const space = {
  messages: {
    switchFailed: 'The space could not be changed. Please try again.',
  },
}
