import { useEffect, useRef, useState } from 'react';
import { readSound } from '#shared/utils/stored.ts';
import { forms, type FormKey, type FormTexts } from './forms.ts';
import { onOthersDrafts, readDraft, writeDraft } from './local-store.ts';
import type { DraftKey, PartKey } from './stored-keys.ts';

/** Each thing that a form can be about has a draft of its own: none gives way to another. */
const ownKey = (key: DraftKey, subject: string): DraftKey | PartKey => (subject ? `${key}/${subject}` : key);

interface Kept {
  texts?: unknown;
}

/** What a form about it shows when it opens. */
export const draftTexts = <Key extends FormKey>(key: Key, subject: string): FormTexts<Key> =>
  readSound(forms[key], (readDraft(ownKey(key, subject)) as Kept | undefined)?.texts);

export const hasDraft = (key: FormKey, subject: string): boolean => Boolean(readDraft(ownKey(key, subject)));

type View = (own: DraftKey | PartKey, texts: object) => void;
const views = new Set<View>();

/**
 * What is entered in a form until it says that they are done with: another page, a reload or a quit leaves them as they were.
 * `subject` tells what the form is about.
 */
export function useDraft<Key extends FormKey>(key: Key, subject: string) {
  type Texts = FormTexts<Key>;
  const own = ownKey(key, subject);
  const [texts, setTexts] = useState(() => draftTexts(key, subject));
  const gone = useRef(false);
  useEffect(() => {
    const view: View = (changed, now) => {
      if (changed === own) setTexts(now as Texts);
    };
    gone.current = false;
    views.add(view);
    const stopFollowing = onOthersDrafts((keys) => {
      if (keys.has(own)) setTexts(draftTexts(key, subject));
    });
    return () => {
      gone.current = true;
      views.delete(view);
      stopFollowing();
    };
  }, [own, key, subject]);
  return {
    texts,
    /** Also counts once the form is gone, as when the answer to what was sent comes late. */
    set: (patch: Partial<Texts> | ((now: Texts) => Partial<Texts>)) => {
      const isKept = hasDraft(key, subject);
      // By then the draft may be given up.
      if (!isKept && gone.current) return;
      const now = isKept ? draftTexts(key, subject) : texts;
      const next = { ...now, ...(typeof patch === 'function' ? patch(now) : patch) };
      writeDraft(own, { texts: next });
      setTexts(next);
      for (const view of views) view(own, next);
    },
    /** For a form that was saved or given up. */
    forget: () => writeDraft(own, null),
  };
}

/** For what the form was about, once that is gone. */
export const forgetDraft = (key: DraftKey, subject: string): void => writeDraft(ownKey(key, subject), null);
