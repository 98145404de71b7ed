import { createCipheriv } from 'node:crypto'

/** Bytes as those of compressed sound: they never repeat, and differ everywhere from those of another `voice`. */
export const noiseOf = (voice: number, bytes: number) =>
  createCipheriv('aes-128-ctr', Buffer.alloc(16, voice), Buffer.alloc(16)).update(Buffer.alloc(bytes))
