import type { PlainKey, Translate } from '#page/i18n/index.ts';

/** What steps report about themselves is a text key; everything else is shown as it came. */
export const readableRunError = (t: Translate, error: string): string =>
  error.startsWith('workflowRun.') ? t(error as PlainKey) : error;
