import { joinList } from '#page/i18n/joined.ts';
import { tr } from '#page/i18n/index.ts';
import { ApiError } from '../api/api-error.ts';

/** Why the backend refused to translate, where the interface has words for it. */
export function describeDubTranslationError(error: unknown): string | null {
  if (!(error instanceof ApiError)) return null;
  const { code, languages } = error.payload ?? {};
  if (code === 'source_language_required') return tr('workflowRun.invalid_language');
  if (code !== 'unsupported_translation_language') return null;
  const named = Array.isArray(languages) ? languages.filter((language) => typeof language === 'string') : [];
  return tr('dub_workflow.unsupported_translation_language', { languages: joinList(named) || tr('common.unknown') });
}
