import { languageLabel } from '#page/lib/languages/name-languages.ts';
import { joinList } from '#page/i18n/joined.ts';
import { i18n, tr } from '#page/i18n/index.ts';
import { ApiError } from '../api/api-error.ts';

/** Backends that don't name their translator refuse languages only for this one. */
const USUAL = 'NLLB';

/** Why the backend refused to translate, where the interface has words for it. */
export function describeDubTranslationError(error: unknown): string | null {
  if (!(error instanceof ApiError)) return null;
  const { code, languages, translator } = error.payload ?? {};
  if (code === 'source_language_required') return tr('workflowRun.invalid_language');
  if (code !== 'unsupported_translation_language') return null;
  const named = Array.isArray(languages) ? languages.filter((language) => typeof language === 'string') : [];
  const labels = named.map((language) => languageLabel(language, i18n.language));
  return tr('dub_workflow.unsupported_translation_language', {
    engine: typeof translator === 'string' ? translator : USUAL,
    languages: joinList(labels) || tr('common.unknown'),
  });
}
