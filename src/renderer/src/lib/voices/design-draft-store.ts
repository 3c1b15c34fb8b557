import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import { cloneSettingsStore, setCloneSetting } from '../clone-settings.ts';
import { readStored, writeStored } from '../storage/stored-text.ts';
import { keepTyped } from '../storage/typed-state.ts';
import { parseDesignDraft, replaceRecipe, restoreDesignProfile, type DesignDraft } from './design-draft.ts';
import { dropDesignAside, setDesignAside } from './designs-aside.ts';

const KEY = 'ondrelle.design.v1';
const HANDED_OVER = 'ondrelle:design-draft';

const stored = () => parseDesignDraft(readStored(KEY));
const store = createStore<DesignDraft>(stored);
export const designDraftStore: Omit<StoreApi<DesignDraft>, 'setState'> = store;

/** What is being designed now, also when it was changed a moment ago and isn't written yet. */
export const readDesignDraft = (): DesignDraft => store.getState();
/** For what needs a part of it: typing the script draws nothing else. */
export const useDesignDraft = <Part>(select: (draft: DesignDraft) => Part): Part => useStore(store, select);

/** For what is typed and picked. */
export const changeDesignDraft: (change: (draft: DesignDraft) => DesignDraft) => void = keepTyped(KEY, store, stored);

/** Hands another voice over to voice design. */
export function writeDesignDraft(draft: DesignDraft): void {
  writeStored(KEY, JSON.stringify(draft));
  window.dispatchEvent(new CustomEvent(HANDED_OVER, { detail: draft }));
}

/** Gave way to the voice that was handed over last. */
let former = store.getState();
window.addEventListener(HANDED_OVER, ({ detail }: CustomEventInit<DesignDraft>) => {
  former = store.getState();
  store.setState(detail ?? stored(), true);
});

/** Calls back when another voice has taken the draft's place. Returns the way to stop. */
export function onDraftHandedOver(callback: (former: DesignDraft) => void): () => void {
  const tell = () => callback(former);
  window.addEventListener(HANDED_OVER, tell);
  return () => window.removeEventListener(HANDED_OVER, tell);
}

/** Another voice takes the place of the one that is being designed, which waits. `isKnown`: the new one is kept elsewhere. */
export function replaceDesign(next: DesignDraft, language: string, isKnown = false): void {
  setDesignAside({ draft: readDesignDraft(), language: cloneSettingsStore.getState().language }, next, isKnown);
  writeDesignDraft(next);
  setCloneSetting('language', language);
}

/** Goes on with the design that was put aside last. What was written since stays, unless it has a script of its own. */
export function takeUpDesign(): void {
  const design = dropDesignAside();
  if (!design) return;
  const { draft, language, withScript } = design;
  replaceDesign(withScript ? draft : { ...draft, text: readDesignDraft().text }, language);
}

/**
 * A saved design takes the draft's place, but for the script. "Auto" reads that in its own language, and goes on to: other
 * workspaces have the same choice.
 */
export function openDesignProfile(profile: VoiceProfile): void {
  const draft = readDesignDraft();
  const { language, ...recipe } = restoreDesignProfile(profile, draft.seed);
  const chosen = cloneSettingsStore.getState().language;
  replaceDesign(replaceRecipe(draft, recipe), chosen === 'Auto' ? chosen : language);
}

/** A saved design was changed: while it is the one that is being designed, the draft speaks as it does now. */
export function followDesignProfile(profile: VoiceProfile): void {
  const draft = readDesignDraft();
  if (profile.kind !== 'design' || draft.profileId !== profile.id) return;
  const { language: _, ...recipe } = restoreDesignProfile(profile, draft.seed);
  changeDesignDraft((now) => replaceRecipe(now, recipe));
}
