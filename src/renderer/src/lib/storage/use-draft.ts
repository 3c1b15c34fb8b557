import { useEffect, useRef, useState } from 'react';
import { fieldsOf } from '#shared/utils/parse-record.ts';
import { readDraft, writeDraft } from './local-store.ts';
import type { DraftKey, PartKey } from './stored-keys.ts';

/** Each thing that a form can be about has a draft of its own: none gives way to another. */
const ownKey = (key: DraftKey, subject: string): DraftKey | PartKey => (subject ? `${key}/${subject}` : key);

const keptTexts = (own: DraftKey | PartKey) => fieldsOf(readDraft(own))['texts'] as object | undefined;

type View = (own: DraftKey | PartKey, texts: object) => void;
const views = new Set<View>();

/**
 * What is entered in a form until it says that they are done with: another page, a reload or a quit leaves them as they were.
 * `subject` tells what the form is about.
 */
export function useDraft<Texts extends object>(key: DraftKey, subject: string, fresh: () => Texts) {
  const own = ownKey(key, subject);
  const [texts, setTexts] = useState((): Texts => ({ ...fresh(), ...keptTexts(own) }));
  const gone = useRef(false);
  useEffect(() => {
    const view: View = (changed, now) => {
      if (changed === own) setTexts(now as Texts);
    };
    gone.current = false;
    views.add(view);
    return () => {
      gone.current = true;
      views.delete(view);
    };
  }, [own]);
  return {
    texts,
    /** Also counts once the form is gone, as when the answer to what was sent comes late. */
    set: (patch: Partial<Texts> | ((now: Texts) => Partial<Texts>)) => {
      const kept = keptTexts(own) as Texts | undefined;
      // By then the draft may be given up.
      if (!kept && gone.current) return;
      const now = { ...texts, ...kept };
      const next = { ...now, ...(typeof patch === 'function' ? patch(now) : patch) };
      writeDraft(own, { texts: next });
      setTexts(next);
      for (const view of views) view(own, next);
    },
    /** For a form that was saved or given up. */
    forget: () => writeDraft(own, null),
  };
}

/** What a form about it shows when it opens. */
export const draftTexts = (key: DraftKey, subject: string) => fieldsOf(keptTexts(ownKey(key, subject)));

export const hasDraft = (key: DraftKey, subject: string): boolean => Boolean(readDraft(ownKey(key, subject)));

/** For what the form was about, once that is gone. */
export const forgetDraft = (key: DraftKey, subject: string): void => writeDraft(ownKey(key, subject), null);
