/*
 * Checks which format is picked without asking, for each strategy and for offers that lack sound
 * or picture.
 */
import { LinkDefaultDownloadFormat as Strategy } from '@shared/types/download-config'
import { expect, test } from 'vitest'
import { selectDefaultFormat } from './default-format'

const video = (height: number, hasAudio = true) => ({ hasVideo: true, hasAudio, height })
const audio = (tbr: number) => ({ hasVideo: false, hasAudio: true, tbr })
/**
 * Out of order on purpose of the test, so ranking has to happen. The pictures rank 1080, 720, 360:
 * high takes index 0, medium floor(2 / 2) = 1, and low index 2.
 */
const offered = [video(360), audio(64), video(1080, false), audio(128), video(720)]

test.each([
  ['manual leaves the choice', Strategy.Manual, offered, undefined],
  [
    'a silent picture gets the best sound',
    Strategy.High,
    offered,
    { ...video(1080, false), selectedAudioFormat: audio(128) },
  ],
  ['medium takes the middle', Strategy.Medium, offered, video(720)],
  ['low takes the last', Strategy.Low, offered, video(360)],
  ['without pictures, the best sound', Strategy.Low, [audio(64), audio(128)], audio(128)],
  ['without any sound, nothing', Strategy.High, [video(1080, false)], undefined],
])('%s', (_rule, strategy, formats, chosen) => {
  expect(selectDefaultFormat<(typeof offered)[number]>(formats, strategy)).toEqual(chosen)
})
