/*
 * Serves speech and transcription under field names that other programs already use, and maps
 * these to the service's own. Speech either streams while it is made or is finished as a file and
 * then converted. A recording is heard in full first, and only the answer takes different shapes:
 * events, plain text, subtitles or JSON.
 */
import { hearForClient } from '../clients/hear-for-client.ts';
import { inFormat, SOUND_FORMATS } from '../clients/sound-formats.ts';
import { speakAtOnce } from '../clients/speak-at-once.ts';
import { speakForClient } from '../clients/speak-for-client.ts';
import { writeSrt, writeVtt } from '../dubbing/write-subtitles.ts';
import { flag, list, number, oneOf, optional, text, upload } from '../http/fields.ts';
import { bytes, followEvents } from '../http/reply.ts';
import { formRoute, jsonRoute } from '../http/route.ts';
import { Refusal } from '../refusal.ts';

/**
 * Buffer.from writes UTF-8, and the header has to say so, or letters beyond ASCII may be misread.
 */
const plain = (words: string, type = 'text/plain') => bytes(Buffer.from(words), `${type}; charset=utf-8`);

/** A transcript for those who follow it: it is there as a whole. */
async function* eventsOf(words: string) {
  // The whole text comes as a single delta and again in the closing event, so it reaches clients
  // that gather deltas as well as those that wait for the end.
  yield { type: 'transcript.text.delta', delta: words };
  yield { type: 'transcript.text.done', text: words };
}

/** The requests that most programs with speech know already. The models they name are those in use here. */
export const v1 = [
  jsonRoute(
    'POST /v1/audio/speech',
    'Speak a text, for programs outside the application',
    {
      input: text,
      model: optional(text),
      voice: optional(text),
      instructions: optional(text),
      response_format: optional(oneOf(...SOUND_FORMATS)),
      speed: optional(number),
      stream_format: optional(oneOf('audio')),
    },
    async (call, { input, voice, instructions: instruct, response_format: format = 'mp3', speed, stream_format }) => {
      const wish = { text: input, voice, instruct, speed };
      // A file that was begun before its end was known tells no length, so only who asks for a stream gets such a one.
      if (format === 'pcm' || (format === 'wav' && stream_format)) return speakAtOnce(call, wish, format);
      // Reached by the formats that are not streamed, such as mp3, or wav without stream_format:
      // the speech is finished before its conversion begins.
      const { path } = await speakForClient(call, wish);
      return inFormat(call, path, format);
    },
  ),

  formRoute(
    'POST /v1/audio/transcriptions',
    'Write down a recording, for programs outside the application',
    {
      file: upload,
      model: optional(text),
      language: optional(text),
      prompt: optional(text),
      response_format: optional(oneOf('json', 'text', 'srt', 'verbose_json', 'vtt')),
      temperature: optional(number),
      stream: optional(flag),
      'timestamp_granularities[]': optional(list),
    },
    async ({ service, signal }, { file: { path }, language: spoken, response_format: format = 'json', ...wish }) => {
      // Refused before hearing begins, so a wish that cannot be met costs no recognition.
      if (wish['timestamp_granularities[]']?.includes('word'))
        throw new Refusal(422, 'Ondrelle tells when each segment is said, but not each word');
      if (wish.stream && format !== 'json' && format !== 'text')
        throw new Refusal(422, `A transcript can be streamed as json or text, but not as ${format}`);
      const heard = await hearForClient(service, { path, signal }, spoken);
      const { text: words, language = '', segments, duration_s: duration } = heard;
      // Has to come before the formats are told apart: with stream set, json and text are both
      // answered as events.
      if (wish.stream) return followEvents(eventsOf(words));
      if (format === 'text') return plain(`${words}\n`);
      if (format === 'srt') return plain(writeSrt(segments));
      if (format === 'vtt') return plain(writeVtt(segments), 'text/vtt');
      if (format === 'json') return { text: words };
      // Only verbose_json gets this far. Segments are numbered by their place, from 0.
      return {
        task: 'transcribe',
        language,
        duration,
        text: words,
        segments: segments.map((segment, id) => ({ id, ...segment })),
      };
    },
  ),
];
