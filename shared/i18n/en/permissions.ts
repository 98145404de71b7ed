/**
 * Texts that guide the user through granting system permissions, with a title and a reason for
 * each one. The name `permissions` occurs twice in a path, as in
 * `permissions.homeGuide.permissions.microphone.title`. `helperIdentity` needs the name under
 * which the system settings list the program, or the user cannot find the entry.
 */
export const permissions = {
  actions: {
    openSettings: 'Open Settings',
  },
  homeGuide: {
    title: 'Permissions',
    requiredTitle: 'Permission needed',
    description: 'Allow the following in the system settings, then check again.',
    actions: {
      recheck: 'Check again',
    },
    permissions: {
      microphone: {
        title: 'Microphone',
        description: 'Needed to record and transcribe your voice.',
      },
      screenRecording: {
        title: 'Screen recording',
        description: 'Needed to capture the sound of applications and of the system.',
      },
    },
    helperIdentity: 'In the system settings, look for {{helper}}.',
  },
}
