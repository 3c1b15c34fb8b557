import { i18n } from '#page/i18n/index.ts';

/** What stands on the key: German keyboards have a name of their own for it. */
export const controlKey = (): string => (i18n.language === 'de' ? 'Strg' : 'Ctrl');
