import { goesOnBehindEnd } from './wav-header'

/** By ffmpeg's names. Each holds its own sound: a list such as HLS or ffconcat names other files, which ffmpeg would open. */
const MEDIA_CONTAINERS = [
  'mov,matroska,avi,asf,flv,mpeg,mpegvideo,mpegts,m4v,rm,ogg,mxf,nut,dv,wtv',
  'mp3,aac,loas,wav,w64,caf,aiff,au,flac,ape,wv,tta,tak,mpc,mpc8,dsf',
  'ac3,eac3,dts,truehd,amr,amrnb,amrwb,gsm,voc',
].join()

/** For a film whose sound begins late, and whose container names its tracks only as they come. */
const FAR_LOOK = ['-analyzeduration', '120M', '-probesize', '200M']

/** Every file that may come from outside goes into ffmpeg this way, since its name proves nothing about its content. */
export function mediaInput(path: string, looksFar = false): string[] {
  return [...(looksFar ? FAR_LOOK : []), '-format_whitelist', MEDIA_CONTAINERS, '-i', path]
}

/** Also gives what lies behind the end that a file tells of. */
export async function wholeInput(path: string, looksFar = false): Promise<string[]> {
  return [...((await goesOnBehindEnd(path)) ? ['-ignore_length', '1'] : []), ...mediaInput(path, looksFar)]
}
