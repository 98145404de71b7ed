export const linkTranscription = {
  errorMessages: {
    configError: 'The saved download settings could not be read',
  },
}
