import { translationTargetLabel } from './language-codes.ts';

export const nameLanguages = (codes: readonly string[], locale: string): string =>
  new Intl.ListFormat(locale).format(codes.map((code) => translationTargetLabel(code) ?? code));
