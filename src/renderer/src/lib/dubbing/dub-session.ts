import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { followDubDraft, keepDubDraft, readDubDraft } from './dub-draft.ts';
import { noteUnsavedChanges } from './saved-fields.ts';
import type { DubSession } from './session-fields.ts';

export const dubSession = createStore<DubSession>(() => readDubDraft());
noteUnsavedChanges(dubSession);
keepDubDraft(dubSession);
followDubDraft(dubSession);

/** Whether a cancel waits for the backend's answer. Not part of the session: no reload may leave the page locked. */
export const dubCancelling = createStore<boolean>(() => false);

export const patch = (value: Partial<DubSession>): void => dubSession.setState(value);

export const useDubSession = (): DubSession => useStore(dubSession);
export const useDubCancelling = (): boolean => useStore(dubCancelling);

/** A part of it, for whoever needn't be drawn anew with every letter that is typed into a line. */
export const useDub = <Part>(select: (session: DubSession) => Part): Part => useStore(dubSession, select);
