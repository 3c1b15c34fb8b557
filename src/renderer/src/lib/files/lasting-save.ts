import { useCallback, useEffect } from 'react';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { tr } from '#page/i18n/index.ts';
import { describeError } from '../api/api-error.ts';
import { tellSaveFailure } from './tell-saved.ts';

interface LastingSave {
  busy: boolean;
  /** What is being saved, where the place itself doesn't say it. */
  name?: string | undefined;
  /** Why the last one failed, for people. */
  failure: string | null;
}

const IDLE: LastingSave = { busy: false, failure: null };

/** By what is saved, such as a film. */
const saves = createStore<Readonly<Record<string, LastingSave>>>(() => ({}));
const note = (what: string, save: LastingSave) => saves.setState({ [what]: save });

/** Where each of them shows, while its page does. */
const places = new Map<string, Element>();

async function save(what: string, work: () => Promise<unknown>, name?: string): Promise<void> {
  if (saves.getState()[what]?.busy) return;
  note(what, { busy: true, name, failure: null });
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
  const { busy, name, failure } = useStore(saves, (all) => all[what] ?? IDLE);
  const place = useCallback(
    (element: Element | null) => {
      if (!element) return undefined;
      places.set(what, element);
      if (saves.getState()[what]?.busy) element.scrollIntoView({ block: 'nearest' });
      return () => void places.delete(what);
    },
    [what],
  );
  useEffect(() => {
    if (failure) places.get(what)?.scrollIntoView({ block: 'nearest' });
  }, [what, failure]);
  return {
    busy,
    name,
    failure,
    place,
    save: (work: () => Promise<unknown>, title?: string) => save(what, work, title),
    /** Takes back only a failure: a save that goes on stays in view, and the only one. */
    dismiss: () => {
      if (saves.getState()[what]?.failure) note(what, IDLE);
    },
  };
}
