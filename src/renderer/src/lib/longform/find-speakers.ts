import { i18n, type AppLocale, SUPPORTED_LOCALES, tr } from '#page/i18n/index.ts';
import { localeModules } from '#page/i18n/runtime.ts';
import { fieldsOf } from '#shared/utils/parse-record.ts';
import type { AttributedLine } from './speakers/shown-name.ts';
import { languageOfText } from './speakers/text-language.ts';
import type { SpeakersTask } from './speakers/worker.ts';

function englishName(locale: string): string {
  const { language } = new Intl.Locale(locale);
  return new Intl.DisplayNames(['en'], { type: 'language' }).of(language) ?? language;
}

/** Chinese has two scripts, which differ in some of its most common words. */
const SIMPLIFIED_OR_NOT = /[说这们]|([說這們])/;

/** The language of a text, if the page has words for it: a Spanish novel tells its speakers in Spanish on any page. */
function localeOf(text: string): AppLocale | undefined {
  const language = languageOfText(text, englishName(i18n.language));
  const locales = SUPPORTED_LOCALES.filter((locale) => englishName(locale) === language);
  return SIMPLIFIED_OR_NOT.exec(text)?.[1] ? locales.at(-1) : locales[0];
}

/** What a language says in stories, though the page may be in another. */
async function storyWords(locale: string): Promise<Record<string, unknown>> {
  const catalogue = await localeModules[`./locales/${locale}.json`]?.();
  return fieldsOf(catalogue?.default['stories']);
}

async function taskFor(text: string, known: readonly string[]): Promise<SpeakersTask> {
  const words = await storyWords(localeOf(text) ?? 'en');
  const wordOf = (key: string) => (typeof words[key] === 'string' ? words[key] : '');
  const narrators = [tr('stories.speakerNone'), wordOf('speakerNone')].filter(Boolean);
  const speech = {
    verbs: wordOf('speech_verbs'),
    pronouns: wordOf('speech_pronouns'),
    tellers: wordOf('speech_tellers'),
  };
  return { text, options: { known, narrators, words: speech.verbs ? speech : undefined } };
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
