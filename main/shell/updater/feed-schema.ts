import { z } from 'zod'
import { VERSION } from './version-pattern'

/** One JSON file. `files` is keyed by platform and processor ("linux-x64"); each is a zip of the build folder. */
export const feedSchema = z.object({
  version: z.string().regex(VERSION),
  releaseDate: z.string().optional(),
  releaseNotes: z.string().optional(),
  files: z.record(
    z.string(),
    z.object({ url: z.string(), size: z.number().int().positive(), sha256: z.string().regex(/^[\da-f]{64}$/i) }),
  ),
})

export type Feed = z.infer<typeof feedSchema>
