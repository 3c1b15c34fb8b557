/*
 * Routes by which a film enters a dub and its words are written down. It comes in as a form upload
 * or by its address in JSON, and both ways answer with a `DubIntake`. The stream and the abort are
 * then addressed by the `{id}` in their paths.
 */
import type { TranscriptionEvent } from '../../dub-events.ts';
import type { DubIntake } from '../../dubbing.ts';
import { flag, integer, oneOf, optional, text, upload } from '../../fields.ts';
import { type Events, gives, route } from '../../route.ts';
import type { TaskBreak } from '../../tasks.ts';

export const takeFile = route('POST /dub/upload', {
  summary: 'Take in a film or recording to dub',
  guests: true,
  form: { video: upload, job_id: text, input_type: optional(oneOf('audio', 'video')), source_lang: optional(text) },
  gives: gives<DubIntake>(),
});

/**
 * `job_id` is required here as in the upload, so the caller has to bring one before the first
 * call.
 */
export const takeLink = route('POST /dub/ingest-url', {
  summary: 'Fetch a film from its address to dub it',
  json: {
    url: text,
    job_id: text,
    source_lang: optional(text),
    cookie_file: optional(text),
    fetch_subs: optional(flag),
  },
  gives: gives<DubIntake>(),
});

/**
 * The stream carries two kinds of event, so a reader has to expect a `TaskBreak` among the
 * transcription events.
 */
export const transcribe = route('GET /dub/transcribe-stream/{id}', {
  summary: 'Follow how the words of a film are written down',
  guests: true,
  query: { num_speakers: optional(integer) },
  gives: gives<Events<TranscriptionEvent | TaskBreak>>(),
});

export const abort = route('POST /dub/abort/{id}', {
  summary: 'Stop all work on a dub',
  guests: true,
  gives: gives<object>(),
});
