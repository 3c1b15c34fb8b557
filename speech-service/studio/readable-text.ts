import type { Service } from '../service.ts';

/** A text as the built-in voice can read it. People see the one that they wrote. */
export const readableText = async ({ workshop }: Service, text: string, language: string): Promise<string> =>
  // Without a signal: it would end the thread, and the dictionary with it.
  language === 'ja' ? workshop.run('readJapanese', text) : text;
