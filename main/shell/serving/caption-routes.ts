/*
 * Answers the player's requests for captions as WebVTT, either from a run, with or without its
 * translation, or from a link transcription. Each route looks up its captions by id and hands them
 * to track, which turns undefined into a 404 and a list into a text track.
 */
import { DB } from '@main/core/database/db'
import { linkTranscriptionTranscriptSchema as linkTranscript } from '@main/core/database/schema/link'
import { findRun } from '@main/library/run-rows'
import { type Caption, convertSegmentToCaption } from '@shared/export/caption'
import { exportVtt } from '@shared/export/subtitles'
import { displayedSegments, displayedTranslation } from '@shared/types/records'
import { eq } from 'drizzle-orm'
import { Hono } from 'hono'

/** The player's text tracks. Pages put ".vtt" after the id. */
export const captionRoutes = new Hono()
  .get('/default/:id', ({ req }) => track(captionsOfRun(req.param('id'), false)))
  .get('/bilingualism/:id', ({ req }) => track(captionsOfRun(req.param('id'), true)))
  .get('/link-transcription/:id', ({ req }) => track(captionsOfLink(req.param('id'))))

/**
 * Cuts from the first dot, so "12.vtt" becomes "12". An id without an extension stays as it is.
 */
const withoutExtension = (name: string) => name.replace(/\..*/s, '')

function captionsOfRun(name: string, withTranslation: boolean): Caption[] | undefined {
  // Runs are looked up by number, link transcriptions by the id as text.
  const run = findRun(Number(withoutExtension(name)))
  return run && convertSegmentToCaption(displayedSegments(run), withTranslation ? displayedTranslation(run) : undefined)
}

function captionsOfLink(name: string): Caption[] | undefined {
  const transcript = DB.select({ segments: linkTranscript.segments })
    .from(linkTranscript)
    .where(eq(linkTranscript.id, withoutExtension(name)))
    .get()
  return transcript && convertSegmentToCaption(transcript.segments)
}

/** The browser still shows a caption at its very end, there together with the next one. */
const endBeforeTheNext = (caption: Caption, index: number, captions: Caption[]): Caption =>
  caption.end === captions[index + 1]?.start ? { ...caption, end: caption.end - 1 } : caption

/**
 * Captions from 0 to 1000 and from 1000 to 2000 leave as 0 to 999 and 1000 to 2000; where there is
 * a gap, nothing changes. An empty list is still a track, not a 404.
 */
function track(captions: Caption[] | undefined): Response {
  if (!captions) return new Response(null, { status: 404 })
  // An edit changes the track, but not its address.
  return new Response(exportVtt(captions.map(endBeforeTheNext)), {
    headers: { 'content-type': 'text/vtt', 'cache-control': 'no-store' },
  })
}
