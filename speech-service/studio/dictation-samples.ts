import { DICTATION_SCRIPTS } from '#shared/utils/dictation-scripts.ts';
import type { DictationSample } from '#shared/wire/dictation.ts';
import { listening } from '../engines/availability.ts';
import type { Service } from '../service.ts';
import { inLanguageOf, languageInUse, sayPhrase } from '../texts.ts';
import { canListen } from './listener.ts';

/** The sample dictations, in the language of whoever asks where that is understood here. */
export function dictationSamples(service: Service): DictationSample[] {
  const code = languageInUse();
  const isUnderstood = code !== undefined && canListen(service, listening(service, code.split('-', 1)[0]));
  return DICTATION_SCRIPTS.map(({ id, language, text, wav }) => {
    const own = sayPhrase(text);
    if (!isUnderstood || own === text) return { id, language, text, wav };
    const name = id.replace(language, code);
    return { id: name, language: code, text: own, wav: `${name}.wav` };
  });
}

/** By the name of its file, which begins with its language. */
export const findDictationSample = (service: Service, file: string): Promise<DictationSample | undefined> =>
  inLanguageOf(file.split('_', 1)[0], service.conditions.texts, () =>
    dictationSamples(service).find(({ wav }) => wav === file),
  );
