import { useEffect, useState } from 'react';
import { isRecord } from '#shared/utils/parse-record.ts';
import { readDraft, writeDraft } from './local-store.ts';
import type { DraftKey } from './stored-keys.ts';

/**
 * What is entered in a form until it says that they are done with: another page, a reload or a quit leaves them as they were.
 * `subject` tells what the form is about; a draft about something else isn't taken over.
 */
export function useDraft<Texts extends object>(key: DraftKey, subject: string, fresh: () => Texts) {
  const [found] = useState((): Texts => {
    const kept = readDraft(key);
    return isRecord(kept) && kept['subject'] === subject ? { ...fresh(), ...(kept['texts'] as Texts) } : fresh();
  });
  const [texts, setTexts] = useState(found);
  useEffect(() => {
    if (texts !== found) writeDraft(key, { subject, texts });
  }, [key, subject, texts, found]);
  return {
    texts,
    set: (patch: Partial<Texts>) => setTexts((current) => ({ ...current, ...patch })),
    /** For a form that was saved or given up. */
    forget: () => writeDraft(key, null),
  };
}

/** For what the form was about, once that is gone. */
export function forgetDraft(key: DraftKey, subject: string): void {
  const kept = readDraft(key);
  if (isRecord(kept) && kept['subject'] === subject) writeDraft(key, null);
}
