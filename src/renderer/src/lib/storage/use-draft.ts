import { useEffect, useState } from 'react';
import { isRecord } from '#shared/utils/parse-record.ts';
import { readDraft, writeDraft } from './local-store.ts';
import type { DraftKey } from './stored-keys.ts';

/**
 * The texts of a form while it is open: a reload or a quit leaves them as they were. `subject` tells what the form is
 * about; a draft about something else isn't taken over.
 */
export function useDraft<Texts extends object>(key: DraftKey, subject: string, fresh: () => Texts) {
  const [texts, setTexts] = useState((): Texts => {
    const kept = readDraft(key);
    return isRecord(kept) && kept['subject'] === subject ? { ...fresh(), ...(kept['texts'] as Texts) } : fresh();
  });
  useEffect(() => writeDraft(key, { subject, texts }), [key, subject, texts]);
  // A page that ends takes nothing down: only a form that was closed gets here.
  useEffect(() => () => writeDraft(key, null), [key]);
  return [texts, (patch: Partial<Texts>) => setTexts((current) => ({ ...current, ...patch }))] as const;
}
