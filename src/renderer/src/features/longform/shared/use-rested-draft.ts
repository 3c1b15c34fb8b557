import { useEffect, useState } from 'react';
import type { LongformDraft, ProjectMode } from '#page/lib/longform/draft.ts';
import { longformSession } from '#page/lib/longform/longform-session.ts';

const REST_MS = 300;

const draftOf = (mode: ProjectMode) => longformSession.getState().drafts[mode];

const FIELDS_OF_WORDS = new Set(['script', 'lines', 'importText']);

/** Somebody is typing. Beginning and clearing are no mere typing: they change what the page offers. */
const isTyping = (before: LongformDraft, after: LongformDraft) =>
  (before.script === '') === (after.script === '') &&
  before.lines.length === after.lines.length &&
  Object.entries(after).every(
    ([field, value]) => FIELDS_OF_WORDS.has(field) || value === before[field as keyof LongformDraft],
  );

/**
 * The document as all around its words sees it: typing changes it after a pause, so that a key press never pays for the
 * rest of the page. Whoever acts on the document reads the session itself.
 */
export function useRestedDraft(mode: ProjectMode): LongformDraft {
  const [draft, setDraft] = useState(() => draftOf(mode));
  useEffect(() => {
    let shown = draftOf(mode);
    let timer = 0;
    const show = () => {
      window.clearTimeout(timer);
      shown = draftOf(mode);
      setDraft(shown);
    };
    show();
    const leave = longformSession.subscribe(({ drafts }, before) => {
      if (drafts[mode] === before.drafts[mode]) return;
      window.clearTimeout(timer);
      if (isTyping(shown, drafts[mode])) timer = window.setTimeout(show, REST_MS);
      else show();
    });
    return () => {
      window.clearTimeout(timer);
      leave();
    };
  }, [mode]);
  return draft;
}
