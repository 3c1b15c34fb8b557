import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { cloneSettingsStore } from '#page/lib/clone-settings.ts';

interface ReplacedScript {
  before: string;
  after: string;
  /** Brings back the script, and whatever else went with it. */
  restore: () => void;
}

const store = createStore<ReplacedScript | null>(() => null);

/** The whole script gave way to another: one press takes that back for as long as the new one stands untouched. */
export const noteReplacedScript = (replaced: ReplacedScript): void => store.setState(replaced, true);

/** What the script was before, when it has been replaced and not touched since. */
export function scriptBefore(): string | undefined {
  const replaced = store.getState();
  return replaced?.after === cloneSettingsStore.getState().text ? replaced.before : undefined;
}

/** The field's own history has brought back a text: when that was the replaced script, what went with it follows. */
export function restoreWithScript(text: string): void {
  const replaced = store.getState();
  if (replaced?.before !== text || scriptBefore() === undefined) return;
  store.setState(null, true);
  replaced.restore();
}

export function useUndoReplacing(): (() => void) | undefined {
  const replaced = useStore(store);
  const untouched = useStore(cloneSettingsStore, ({ text }) => text === replaced?.after);
  if (!replaced || !untouched) return undefined;
  return () => {
    store.setState(null, true);
    replaced.restore();
  };
}
