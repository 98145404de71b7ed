/**
 * Supplies the notifications that follow a longer job from its start to its end. Most jobs have
 * the same four keys, `title`, `start`, `success` and `failed`, so a key can be put together from
 * the job and its stage. `downloadCUDA` is the exception: it has only `title` and `failed`, and a
 * lookup of `downloadCUDA.start` finds nothing. `saveRecording` adds three texts for the work in
 * between, chosen by what is being prepared: plain audio, compressed audio, or audio with video.
 * Headings by severity, such as 'Warning', are in `messages.notification` instead.
 */
export const notification = {
  login: {
    title: 'Login verification',
    start: 'Verifying login information, please wait patiently',
    success: 'Successfully verified login information',
    failed: 'Login failed, please try again later',
  },
  runModel: {
    title: 'Run the model',
    start: 'It takes some time for the transcription model to start, please be patient',
    success: 'The model was successfully started and is running normally',
    failed: 'Some problems occurred while running model, please try again',
  },
  dictation: {
    title: 'Dictation engine',
    start: 'Preparing dictation engine, please wait',
    success: 'Dictation engine is ready',
    failed: 'Failed to start dictation engine, please try again',
  },
  saveRecording: {
    title: 'Save recording',
    start: 'It will take some time to save the recording, please wait patiently',
    success: 'The recording was saved successfully',
    failed: 'The recording failed to be saved',
    processingAudio: 'Stopping and saving the recording, preparing the audio file',
    processingCompressedAudio: 'Stopping and saving the recording, compressing the audio',
    processingAudioVideo: 'Stopping and saving the recording, preparing the audio and video files',
  },
  downloadCUDA: {
    title: 'Download CUDA libs',
    failed: 'The download failed',
  },
}
