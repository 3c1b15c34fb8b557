import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { createObjectUrl, revokeObjectUrl } from '#page/lib/files/object-url.ts';
import { readDraft, writeDraft } from '#page/lib/storage/local-store.ts';
import { forgetDraft } from '#page/lib/storage/use-draft.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import { cloneSettingsStore, patchCloneSettings } from '../clone-settings.ts';
import { findClipFault } from './clip-fault.ts';
import { readClip } from './read-clip.ts';

/** The unsaved clip that speaks for a voice. A reload or a quit leaves it where it is. */
export interface ReferenceClipState {
  file: File | null;
  durationSeconds: number | null;
  objectUrl: string | null;
  /** What is entered about the clip is kept under it. A part that is cut out of the clip has it, too. */
  id?: string;
  /** It is used as it is: nobody asks again whether to save it. */
  once?: true;
  /** A newly picked clip is being measured. */
  pending?: true;
}

/** The unsaved clip with what describes it, while another voice speaks. It is there until it is saved or removed. */
export interface ClipAside extends Pick<ReferenceClipState, 'id' | 'durationSeconds' | 'once'> {
  file: File;
  refText: string;
  instruct: string;
}

export interface ReferencePickResult {
  ok: boolean;
  durationSeconds: number | null;
  tooLong: boolean;
  /** Why no voice can be learnt from it. */
  unreadable?: string;
  /** The same sound as the window can play it, to use in place of the picked file. */
  playable?: File;
}

/** Longer clips are refused. */
export const REF_HARD_MAX_SECONDS = 75;
/** Longer clips are taken, though the engine may use only a part. */
export const CLONE_MAX_SECONDS = 15;

const EMPTY: ReferenceClipState = { file: null, durationSeconds: null, objectUrl: null };

/** Only one of the two holds a clip. */
function restored(): [ReferenceClipState, ClipAside | null] {
  const kept = readDraft('clip') as ClipAside | (ReferenceClipState & { file: File }) | undefined;
  if (!kept) return [EMPTY, null];
  const clip = { id: crypto.randomUUID(), ...kept };
  return 'refText' in clip ? [EMPTY, clip] : [{ ...clip, objectUrl: createObjectUrl(clip.file) }, null];
}

const [speaking, aside] = restored();
export const referenceStore = createStore<ReferenceClipState>(() => speaking);
const asideStore = createStore<ClipAside | null>(() => aside);
/** Whether the microphone is recording a clip. */
export const recordingBusyStore = createStore<boolean>(() => false);

/** Only the newest pick may change the state: clips can be dropped faster than they are measured. */
let latestPick = 0;

/** Grows with every choice of a saved voice, also of the one that speaks already. */
const choiceStore = createStore<number>(() => 0);

export const useProfileChoices = (): number => useStore(choiceStore);
export const readClipAside = asideStore.getState;
export const useClipAside = (): ClipAside | null => useStore(asideStore);
export const useReference = (): ReferenceClipState => useStore(referenceStore);
export const useRecordingBusy = (): boolean => useStore(recordingBusyStore);
export const setRecordingBusy = (busy: boolean): void => recordingBusyStore.setState(busy, true);

/** Ends when the clip is kept. */
function replace(next: ReferenceClipState, nextAside: ClipAside | null = null): Promise<void> {
  const id = unsaved()?.id;
  if (id && id !== next.id && id !== nextAside?.id) {
    forgetDraft('new-voice', id);
    forgetDraft('new-voice-portrait', id);
  }
  revokeObjectUrl(referenceStore.getState().objectUrl);
  referenceStore.setState(next, true);
  asideStore.setState(nextAside, true);
  return keep();
}

const unsaved = () => (referenceStore.getState().file ? referenceStore.getState() : asideStore.getState());

/** With a copy of the sound: the browser would keep a picked file by its path only, and there it may change. */
async function keep(): Promise<void> {
  const file = unsaved()?.file;
  const sound = await file?.arrayBuffer().catch(() => undefined);
  const clip = unsaved();
  if (clip?.file !== file) return;
  writeDraft('clip', file && sound ? { ...clip, objectUrl: null, file: new File([sound], file.name, file) } : null);
}

/** The clip is done with: it was saved, or nobody wants it. */
export function clearReference(): void {
  latestPick += 1;
  void replace(EMPTY);
}

/** Makes room for another voice. Gives the clip that spoke until now. */
export function setClipAside(): ClipAside | null {
  latestPick += 1;
  const { id, file, durationSeconds, once } = referenceStore.getState();
  const { refText, instruct } = cloneSettingsStore.getState();
  const clip = file && { ...(id && { id }), file, durationSeconds, refText, instruct, ...(once && { once }) };
  void replace(EMPTY, clip ?? asideStore.getState());
  return clip;
}

export function takeUpClip({ refText, instruct, ...clip }: ClipAside): void {
  latestPick += 1;
  patchCloneSettings({ selectedProfileId: null, refText, instruct });
  void replace({ ...clip, objectUrl: createObjectUrl(clip.file) });
}

/** The clip is used as it is. */
export function keepClipUnsaved(): void {
  if (!referenceStore.getState().file) return;
  referenceStore.setState({ once: true });
  void keep();
}

/** A saved voice takes the clip's place. The language stays: it belongs to the script. */
export function selectCloneProfile(voice: Pick<VoiceProfile, 'id' | 'ref_text' | 'instruct'>): void {
  setClipAside();
  patchCloneSettings({
    selectedProfileId: voice.id,
    refText: voice.ref_text ?? '',
    instruct: voice.instruct ?? '',
  });
  choiceStore.setState((choices) => choices + 1, true);
}

/** Whether a clip has something to hear and is short enough. One whose length can't be told is taken. */
export async function checkClip(file: File): Promise<ReferencePickResult> {
  const read = await readClip(file);
  const seconds = read.durationSeconds ?? 0;
  const tooLong = seconds > CLONE_MAX_SECONDS;
  if (read.unreadable || seconds > REF_HARD_MAX_SECONDS) return { ...read, ok: false, tooLong };
  const unreadable = await findClipFault(read.playable ?? file);
  return { ...read, ok: !unreadable, tooLong, ...(unreadable && { unreadable }) };
}

/** A clip takes the saved voice's place. Tells what whoever picked it should say; a refused clip changes nothing. */
export async function setReferenceFile(
  file: File | null | undefined,
  about = { id: crypto.randomUUID() as string, instruct: '' },
): Promise<ReferencePickResult> {
  const pick = ++latestPick;
  if (!file) {
    await replace(EMPTY);
    return { ok: true, durationSeconds: null, tooLong: false };
  }
  referenceStore.setState({ pending: true });
  const result = await checkClip(file);
  const newest = pick === latestPick;
  if (newest) {
    const { pending: _, ...measured } = referenceStore.getState();
    referenceStore.setState(measured, true);
  }
  if (newest && result.ok) {
    patchCloneSettings({ selectedProfileId: null, refText: '', instruct: about.instruct });
    const clip = result.playable ?? file;
    await replace({
      id: about.id,
      file: clip,
      durationSeconds: result.durationSeconds,
      objectUrl: createObjectUrl(clip),
    });
  }
  return result;
}

/** Only the words are others in a part of the clip: its speaker, and what was entered about them, stay. */
export async function replaceByPart(part: File): Promise<ReferencePickResult> {
  const { id = crypto.randomUUID() } = referenceStore.getState();
  return setReferenceFile(part, { id, instruct: cloneSettingsStore.getState().instruct });
}
