import { i18n, tr } from '#page/i18n/index.ts';
import english from '#page/i18n/samples.ts';
import { textOr } from '#page/i18n/text-or.ts';
import { queryClient } from '../api/query-client.ts';
import { cachedTtsLanguagesSupported } from '../languages/language-support.ts';

/** In the language of the page, unless the engine can't speak it. */
export function sampleText(name: keyof typeof english): string {
  const { language } = new Intl.Locale(i18n.language);
  const isSpoken = cachedTtsLanguagesSupported(queryClient, 'longform', [language]);
  return isSpoken ? textOr(tr, `samples.${name}`, english[name]) : english[name];
}
