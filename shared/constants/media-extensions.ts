/** The home screen shows the first four of each list as examples. */
export const MEDIA_EXTENSIONS = {
  audio: 'mp3 aac wav flac m4a wma ogg ac3 aif aiff amr ra au mp2 webm opus ape alac'.split(' '),
  video: 'mp4 mkv mov flv wmv avi mpg mpeg ts m2ts 3gp vob rmvb ogv m4v'.split(' '),
}
