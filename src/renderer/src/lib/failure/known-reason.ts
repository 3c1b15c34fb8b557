import { tr } from '#page/i18n/index.ts';
import reasons from '#page/i18n/locales/en/reason.ts';
import answers from '#page/i18n/locales/en/tts_errors.ts';

const KNOWN: (readonly [english: string, key: `reason.${string}` | `backend.${string}` | `tts_errors.${string}`])[] = [
  ...Object.entries(reasons).map(([name, english]) => [english, `reason.${name}`] as const),
  [answers.unusable_answer, 'tts_errors.unusable_answer'],
  ['Directory is not writable', 'backend.setup_access'],
];

/** The host speaks English, as its log does. What it says of a failure shows in the page's language where that is known. */
export function knownReason(said: string): string {
  for (const [english, key] of KNOWN) {
    const [before = '', name, after = ''] = english.split(/\{\{(\w+)\}\}/);
    if (name === undefined) {
      if (said === english) return tr(key, { defaultValue: said });
    } else if (said.length > before.length + after.length && said.startsWith(before) && said.endsWith(after)) {
      return tr(key, { defaultValue: said, [name]: said.slice(before.length, said.length - after.length) });
    }
  }
  return said;
}
