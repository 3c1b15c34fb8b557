import { useEffect, useRef, useState } from 'react';
import { isRecord } from '#shared/utils/parse-record.ts';
import { readDraft, writeDraft } from './local-store.ts';
import type { DraftKey } from './stored-keys.ts';

function keptTexts(key: DraftKey, subject: string): object | undefined {
  const kept = readDraft(key);
  return isRecord(kept) && kept['subject'] === subject ? (kept['texts'] as object) : undefined;
}

type View = (key: DraftKey, subject: string, texts: object) => void;
const views = new Set<View>();

/**
 * What is entered in a form until it says that they are done with: another page, a reload or a quit leaves them as they were.
 * `subject` tells what the form is about; a draft about something else isn't taken over.
 */
export function useDraft<Texts extends object>(key: DraftKey, subject: string, fresh: () => Texts) {
  const [texts, setTexts] = useState((): Texts => ({ ...fresh(), ...keptTexts(key, subject) }));
  const gone = useRef(false);
  useEffect(() => {
    const view: View = (changed, about, now) => {
      if (changed === key && about === subject) setTexts(now as Texts);
    };
    gone.current = false;
    views.add(view);
    return () => {
      gone.current = true;
      views.delete(view);
    };
  }, [key, subject]);
  return {
    texts,
    /** Also counts once the form is gone, as when the answer to what was sent comes late. */
    set: (patch: Partial<Texts> | ((now: Texts) => Partial<Texts>)) => {
      const kept = keptTexts(key, subject) as Texts | undefined;
      // By then the draft may be about something else, or given up.
      if (!kept && gone.current) return;
      const now = { ...texts, ...kept };
      const next = { ...now, ...(typeof patch === 'function' ? patch(now) : patch) };
      writeDraft(key, { subject, texts: next });
      setTexts(next);
      for (const view of views) view(key, subject, next);
    },
    /** For a form that was saved or given up. */
    forget: () => writeDraft(key, null),
  };
}

/** For what the form was about, once that is gone. */
export function forgetDraft(key: DraftKey, subject: string): void {
  if (keptTexts(key, subject)) writeDraft(key, null);
}
