import { i18n, type AppLocale, type PlainKey, SUPPORTED_LOCALES, tr } from '#page/i18n/index.ts';
import { localeModules } from '#page/i18n/runtime.ts';
import { fieldsOf } from '#shared/utils/parse-record.ts';
import type { AttributedLine } from './speakers/shown-name.ts';
import { languageOfText } from './speakers/text-language.ts';
import type { SpeakersTask } from './speakers/worker.ts';

/** Chinese has two scripts, which differ in some of its most common words. */
const SIMPLIFIED_OR_NOT = /[说这们]|([說這們])/;

/** The language of a text, if the page has words for it: a Spanish novel tells its speakers in Spanish on any page. */
function localeOf(text: string): AppLocale | undefined {
  const names = new Intl.DisplayNames(['en'], { type: 'language' });
  const nameOf = (locale: string) => names.of(new Intl.Locale(locale).language) ?? '';
  const language = languageOfText(text, nameOf(i18n.language));
  const [locale, traditional] = SUPPORTED_LOCALES.filter((one) => nameOf(one) === language);
  return traditional && SIMPLIFIED_OR_NOT.exec(text)?.[1] ? traditional : locale;
}

/** The texts of a language, though the page may be in another. */
async function textsOf(locale: string): Promise<(key: PlainKey) => string> {
  const catalogue = await localeModules[`./locales/${locale}.json`]?.();
  if (!catalogue) return (key) => i18n.t(key, { lng: 'en' });
  return (key) => {
    const [group = '', name = ''] = key.split('.');
    const text = fieldsOf(catalogue?.default[group])[name];
    return typeof text === 'string' ? text : '';
  };
}

async function taskFor(text: string, known: readonly string[]): Promise<SpeakersTask> {
  const locale = localeOf(text) ?? 'en';
  const textOf = await textsOf(locale);
  const narrators = [tr('stories.speakerNone'), textOf('stories.speakerNone')].filter(Boolean);
  const speech = {
    verbs: textOf('stories.speech_verbs'),
    pronouns: textOf('stories.speech_pronouns'),
    tellers: textOf('stories.speech_tellers'),
  };
  const genders = { women: textOf('stories.speech_women'), men: textOf('stories.speech_men') };
  return { text, options: { known, narrators, words: locale === 'en' ? undefined : speech, genders } };
}

/** Who says what in a text. A novel takes a while, in which the page goes on. `known`: the names of the cast so far. */
export async function findSpeakers(
  text: string,
  known: readonly string[],
  signal: AbortSignal,
): Promise<AttributedLine[]> {
  const task = await taskFor(text, known);
  signal.throwIfAborted();
  const worker = new Worker(new URL('speakers/worker.ts', import.meta.url), { type: 'module' });
  try {
    return await new Promise<AttributedLine[]>((resolve, reject) => {
      signal.addEventListener('abort', () => reject(signal.reason as Error), { once: true });
      worker.addEventListener('message', ({ data }: MessageEvent<AttributedLine[]>) => resolve(data));
      worker.addEventListener('error', ({ message }) => reject(new Error(message)));
      worker.postMessage(task);
    });
  } finally {
    worker.terminate();
  }
}
