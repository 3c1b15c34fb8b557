/*
 * Parses scripts away from the page's thread, posting each result back as one message.
 */
import { parseScript, type ScriptOptions } from './parse-script.ts';

/** What the page hands over. */
export interface SpeakersTask {
  text: string;
  options: ScriptOptions;
}

addEventListener('message', ({ data: { text, options } }: MessageEvent<SpeakersTask>) =>
  postMessage(parseScript(text, options)),
);
