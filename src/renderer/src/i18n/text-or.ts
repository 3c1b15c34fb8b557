import { i18n } from './runtime.ts';
import type { PlainKey, Translate } from './keys.ts';

const isKey = (key: string): key is PlainKey => i18n.exists(key);

/** For a key made of a value from outside: `otherwise` where there is no such text. */
export const textOr = (t: Translate, key: string, otherwise: string): string => (isKey(key) ? t(key) : otherwise);
