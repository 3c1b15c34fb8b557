import { hearForClient } from '../clients/hear-for-client.ts';
import { inFormat, SOUND_FORMATS } from '../clients/sound-formats.ts';
import { speakForClient } from '../clients/speak-for-client.ts';
import { writeSrt, writeVtt } from '../dubbing/write-subtitles.ts';
import { number, oneOf, optional, text, upload } from '../http/fields.ts';
import { bytes } from '../http/reply.ts';
import { formRoute, jsonRoute } from '../http/route.ts';

const plain = (words: string, type = 'text/plain') => bytes(Buffer.from(words), `${type}; charset=utf-8`);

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
    async (call, { input, voice, instructions: instruct, response_format: format = 'mp3', speed }) => {
      const { path } = await speakForClient(call, { text: input, voice, instruct, speed });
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
    },
    async ({ service, signal }, { file: { path }, language: spoken, response_format: format = 'json' }) => {
      const heard = await hearForClient(service, { path, signal }, spoken);
      const { text: words, language = '', segments, duration_s: duration } = heard;
      if (format === 'text') return plain(`${words}\n`);
      if (format === 'srt') return plain(writeSrt(segments));
      if (format === 'vtt') return plain(writeVtt(segments), 'text/vtt');
      if (format === 'json') return { text: words };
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
