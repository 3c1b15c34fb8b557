import { useCallback, useEffect } from 'react';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { tr } from '#page/i18n/index.ts';
import { describeError } from '../api/api-error.ts';
import { tellSaveFailure } from './tell-saved.ts';

interface LastingSave {
  busy: boolean;
  /** Why the last one failed, for people. */
  failure: string | null;
}

const IDLE: LastingSave = { busy: false, failure: null };

/** By what is saved, such as a film. */
const saves = createStore<Readonly<Record<string, LastingSave>>>(() => ({}));
const note = (what: string, save: LastingSave) => saves.setState({ [what]: save });

/** Where each of them shows, while its page does. */
const places = new Map<string, Element>();

async function save(what: string, work: () => Promise<unknown>): Promise<void> {
  if (saves.getState()[what]?.busy) return;
  note(what, { busy: true, failure: null });
  try {
    await work();
    note(what, IDLE);
  } catch (error) {
    note(what, { busy: false, failure: describeError(error) || tr('common.error') });
    if (!places.get(what)?.checkVisibility()) tellSaveFailure(error);
  }
}

/**
 * For files that take minutes to make, one at a time of the same thing. Whoever comes back to the page finds in view the
 * save that goes on, or why it failed; where its `place` can't be seen, a notice tells of the failure at once.
 */
export function useLastingSave(what: string) {
  const { busy, failure } = useStore(saves, (all) => all[what] ?? IDLE);
  const place = useCallback(
    (element: Element | null) => {
      if (element) places.set(what, element);
      return () => void places.delete(what);
    },
    [what],
  );
  useEffect(() => {
    if (busy || failure) places.get(what)?.scrollIntoView({ block: 'nearest' });
  }, [what, busy, failure]);
  return {
    busy,
    failure,
    place,
    save: (work: () => Promise<unknown>) => save(what, work),
    dismiss: () => note(what, IDLE),
  };
}
