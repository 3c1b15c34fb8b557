/*
 * Speaks and transcribes for outside programs. Speech goes one of two ways, as a finished file or
 * as sound sent while it is made. A transcript is always heard to its end first, and only then put
 * into the form asked for, whether that is an event stream, plain text, subtitles or JSON.
 */
import { type ClientTranscriptEvent, HANDED_ON_HEADER } from '#shared/wire/client-speech.ts';
import * as routes from '#shared/wire/routes/v1.ts';
import { hearForClient } from '../clients/hear-for-client.ts';
import { inFormat } from '../clients/sound-formats.ts';
import { speakAtOnce } from '../clients/speak-at-once.ts';
import { speakForClient } from '../clients/speak-for-client.ts';
import { shortCaptions } from '../dubbing/short-captions.ts';
import { writeSrt, writeVtt } from '../dubbing/write-subtitles.ts';
import { bytes, followEvents } from '../http/reply.ts';
import { serve } from '../http/serve.ts';
import { Refusal } from '../refusal.ts';
import { say } from '../texts.ts';

const plain = (words: string, type = 'text/plain') => bytes(Buffer.from(words), `${type}; charset=utf-8`);

/** A transcript for those who follow it: it is there as a whole. */
async function* eventsOf(text: string): AsyncGenerator<ClientTranscriptEvent> {
  yield { type: 'transcript.text.delta', delta: text };
  yield { type: 'transcript.text.done', text };
}

/** The requests that most programs with speech know already. The models they name are those in use here. */
export const v1 = serve(routes, {
  speak: async (
    call,
    { input: text, voice, instructions: instruct, response_format = 'mp3', speed, stream_format },
  ) => {
    // The model a caller names is not taken up here, so it has no effect on the speech.
    const wish = { text, voice, instruct, speed };
    // These tell their length at the beginning. Before the end is known only who asks for a stream gets one.
    if ((response_format === 'wav' || response_format === 'flac') && !stream_format) {
      // The whole speech is made before it is converted, so the header can state the true length.
      // With a stream_format, even wav and flac take the other way.
      const { path } = await speakForClient(call, wish);
      return inFormat(call, path, response_format);
    }
    return speakAtOnce(call, wish, response_format);
  },

  transcribe: async (
    { service, headers, signal },
    { file, language: spoken, response_format: format = 'json', ...wish },
  ) => {
    // Both refusals come before any listening, so a wish that cannot be met costs no work.
    if (wish['timestamp_granularities[]']?.includes('word'))
      throw new Refusal(422, say('Ondrelle tells when each line is said, but not each word'));
    if (wish.stream && format !== 'json' && format !== 'text')
      throw new Refusal(422, say('A transcript can be streamed as json or text, but not as {{format}}', { format }));
    // Node gives header names in lower case, hence the conversion. Only the presence of the header
    // counts, not its value.
    const isHandedOn = HANDED_ON_HEADER.toLowerCase() in headers;
    const heard = await hearForClient(service, { path: file.path, signal }, { language: spoken, isHandedOn });
    const { text, language = '', segments, duration_s: duration } = heard;
    // Has to come before the formats: a stream sends the same events for json and text alike.
    if (wish.stream) return followEvents(eventsOf(text));
    if (format === 'text') return plain(`${text}\n`);
    if (format === 'srt') return plain(writeSrt(shortCaptions(segments)));
    if (format === 'vtt') return plain(writeVtt(shortCaptions(segments)), 'text/vtt');
    if (format === 'json') return { text };
    // What is left gets the fullest answer. Segments are numbered by position, from 0.
    const numbered = segments.map(({ start, end, text: said }, id) => ({ id, start, end, text: said }));
    return { task: 'transcribe', language, duration, text, segments: numbered };
  },
});
