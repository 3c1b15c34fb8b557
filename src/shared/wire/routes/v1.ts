/*
 * Speaks and writes down for outside programs, with paths and fields in the manner of the OpenAI
 * audio API. Those programs rely on the names, so renaming a field breaks them.
 */
import { clientSpeed, type ClientTranscript, type ClientTranscriptEvent, SOUND_FORMATS } from '../client-speech.ts';
import { flag, list, number, oneOf, optional, text, upload } from '../fields.ts';
import { type Bytes, type Events, gives, route } from '../route.ts';

/**
 * Just the input is required. The formats come from SOUND_FORMATS, and "audio" is the one stream
 * format that fits.
 */
export const speak = route('POST /v1/audio/speech', {
  summary: 'Speak a text, for programs outside the application',
  json: {
    input: text,
    model: optional(text),
    voice: optional(text),
    instructions: optional(text),
    response_format: optional(oneOf(...SOUND_FORMATS)),
    speed: optional(clientSpeed),
    stream_format: optional(oneOf('audio')),
  },
  gives: gives<Bytes>(),
});

/**
 * The brackets belong to the field's name as clients send it, hence the quotes. The answer can be
 * a transcript, plain bytes or a stream of events, so a caller has to know what it asked for.
 */
export const transcribe = route('POST /v1/audio/transcriptions', {
  summary: 'Write down a recording, for programs outside the application',
  form: {
    file: upload,
    model: optional(text),
    language: optional(text),
    prompt: optional(text),
    response_format: optional(oneOf('json', 'text', 'srt', 'verbose_json', 'vtt')),
    temperature: optional(number),
    stream: optional(flag),
    'timestamp_granularities[]': optional(list),
  },
  gives: gives<ClientTranscript | Bytes | Events<ClientTranscriptEvent>>(),
});
