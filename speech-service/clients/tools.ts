/*
 * Holds the table of tools that an assistant can call, with the words that tell it what a tool
 * does and which values it takes. What comes with a call is raw; it passes through `readValues`
 * with the fields of that tool before the tool's own function sees it. Speaking and writing down
 * are handed on to the modules for clients, while the voices are listed straight from the service.
 * The answers are plain text, and errors are not caught here, so they reach whoever called `run`.
 */
import { join } from 'node:path';
import * as v from 'valibot';
import { clientSpeed } from '#shared/wire/client-speech.ts';
import { type Fields, optional, text, type ValuesOf } from '#shared/wire/fields.ts';
import { readValues } from '../http/read-values.ts';
import type { Call } from '../http/route.ts';
import { requireFile } from '../media/named-file.ts';
import { readableSound } from '../sound/readable-sound.ts';
import { say } from '../texts.ts';
import { hearForClient } from './hear-for-client.ts';
import { speakForClient } from './speak-for-client.ts';

/**
 * `run` takes values that nobody has read yet, so that tools with quite different fields fit into
 * one array.
 */
interface Tool {
  name: string;
  title: string;
  description: string;
  fields: Fields;
  /** Gives what the assistant reads. */
  run: (call: Call, given: Record<string, unknown>) => string | Promise<string>;
}

/**
 * Within a call the type of `values` follows from `fields`, so a function can't use a field that
 * its tool doesn't declare. The wrapper then hides that type again. Reading happens at each call,
 * and if it throws, the function hasn't begun.
 */
const tool = <F extends Fields>(
  about: Omit<Tool, 'fields' | 'run'>,
  fields: F,
  run: (call: Call, values: ValuesOf<F>) => string | Promise<string>,
): Tool => ({ ...about, fields, run: (call, given) => run(call, readValues(fields, given)) });

/**
 * The description is metadata of the schema: it changes nothing about which values pass.
 */
const about = <T extends v.GenericSchema>(field: T, description: string) => v.pipe(field, v.description(description));

/** Otherwise an assistant would take such words for what was said. */
const ROUGH =
  '(This is a rough draft: many of its words are wrong. Tell the user that a speech-to-text model, which they can get in ' +
  'Settings → Models of Ondrelle, writes down what is really said.)';

/** What assistants and other clients can have done here. */
export const tools: readonly Tool[] = [
  tool(
    {
      name: 'speak',
      title: 'Speak a text',
      description:
        'Speaks a text and gives the path of the WAV file, which can then be played or used. Without a voice it speaks ' +
        'in the one that the user has chosen for you.',
    },
    {
      text: about(text, 'What to say'),
      voice: about(optional(text), 'Name or id of another saved voice, as list_voices gives them'),
      language: about(optional(text), 'Such as "English" or "en"; found by the text when left out'),
      speed: about(optional(clientSpeed), '0.25 to 4; 1 is usual'),
    },
    async (call, wish) => {
      // Without a third argument nobody hears the pieces as they are made, so the assistant gets
      // its answer only once the take is there.
      const { take, path, voice } = await speakForClient(call, wish);
      const speaker = voice ? `The voice "${voice}"` : 'The default voice';
      // Rounded to one decimal: a take of 3.27 seconds is told as 3.3.
      return `${speaker} speaks for ${take.duration_seconds.toFixed(1)} seconds. The sound is in ${path}`;
    },
  ),

  tool(
    {
      name: 'transcribe',
      title: 'Write down a recording',
      description: 'Gives the words that are said in a recording or film.',
    },
    {
      path: about(text, 'Full path of the file, on the computer where Ondrelle runs'),
      language: about(optional(text), 'The language that is spoken, if it is known'),
    },
    async ({ service, signal, folder }, { path: named, language }) => {
      // What has to be converted must not appear beside the user's own file.
      const path = await readableSound(requireFile(named), signal, { to: join(await folder(), 'sound.wav') });
      const { text: words, rough } = await hearForClient(service, { path, signal }, { language });
      // Empty words become a sentence, so that the assistant doesn't read silence as a failure.
      // The warning follows as a paragraph of its own, even after that sentence.
      return [words || say('Nobody speaks in this recording.'), ...(rough ? [ROUGH] : [])].join('\n\n');
    },
  ),

  tool(
    { name: 'list_voices', title: 'List the saved voices', description: 'Gives the voices in which you can speak.' },
    {},
    ({ service }) =>
      service.voices.list.map(({ id, name, language }) => `${name} (id ${id}, language ${language})`).join('\n') ||
      say('No voice is saved. The default voice speaks.'),
  ),
];
