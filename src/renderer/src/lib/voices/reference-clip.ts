import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { probeAudioDuration } from '#page/lib/audio/probe-duration.ts';
import { createObjectUrl, revokeObjectUrl } from '#page/lib/files/object-url.ts';
import { readDraft, writeDraft } from '#page/lib/storage/local-store.ts';
import type { VoiceProfile } from '#page/lib/voices/profile-requests.ts';
import { patchCloneSettings } from '../clone-settings.ts';

/** The unsaved clip that speaks for a voice. A reload or a quit leaves it where it is. */
export interface ReferenceClipState {
  file: File | null;
  durationSeconds: number | null;
  objectUrl: string | null;
  /** A newly picked clip is being measured. */
  pending?: true;
}

export interface ReferencePickResult {
  ok: boolean;
  durationSeconds: number | null;
  tooLong: boolean;
}

/** Longer clips are refused. */
export const REF_HARD_MAX_SECONDS = 75;
/** Longer clips are taken, though the engine may use only a part. */
export const CLONE_MAX_SECONDS = 15;

const EMPTY: ReferenceClipState = { file: null, durationSeconds: null, objectUrl: null };

function restored(): ReferenceClipState {
  const { file, durationSeconds } = (readDraft('clip') ?? {}) as Partial<ReferenceClipState>;
  return file ? { file, durationSeconds: durationSeconds ?? null, objectUrl: createObjectUrl(file) } : EMPTY;
}

export const referenceStore = createStore<ReferenceClipState>(restored);
/** Whether the microphone is recording a clip. */
export const recordingBusyStore = createStore<boolean>(() => false);

/** Only the newest pick may change the state: clips can be dropped faster than they are measured. */
let latestPick = 0;

/** Grows with every choice of a saved voice, also of the one that speaks already. */
const choiceStore = createStore<number>(() => 0);

export const useProfileChoices = (): number => useStore(choiceStore);
export const useReference = (): ReferenceClipState => useStore(referenceStore);
export const useRecordingBusy = (): boolean => useStore(recordingBusyStore);
export const setRecordingBusy = (busy: boolean): void => recordingBusyStore.setState(busy, true);

function replace(next: ReferenceClipState): void {
  revokeObjectUrl(referenceStore.getState().objectUrl);
  referenceStore.setState(next, true);
  void keep(next.file, next.durationSeconds);
}

/** With a copy of the sound: the browser would keep a picked file by its path only, and there it may change. */
async function keep(file: File | null, durationSeconds: number | null): Promise<void> {
  const sound = await file?.arrayBuffer().catch(() => undefined);
  if (referenceStore.getState().file !== file) return;
  writeDraft('clip', file && sound ? { file: new File([sound], file.name, file), durationSeconds } : null);
}

export function clearReference(): void {
  latestPick += 1;
  replace(EMPTY);
}

/** A saved voice takes the clip's place. The language stays: it belongs to the script. */
export function selectCloneProfile(voice: Pick<VoiceProfile, 'id' | 'ref_text' | 'instruct'>): void {
  clearReference();
  patchCloneSettings({
    selectedProfileId: voice.id,
    refText: voice.ref_text ?? '',
    instruct: voice.instruct ?? '',
  });
  choiceStore.setState((choices) => choices + 1, true);
}

/** Whether a clip is short enough. One whose length can't be told is taken. */
export async function checkClip(file: File): Promise<ReferencePickResult> {
  const durationSeconds = await probeAudioDuration(file);
  const seconds = durationSeconds ?? 0;
  return { ok: seconds <= REF_HARD_MAX_SECONDS, durationSeconds, tooLong: seconds > CLONE_MAX_SECONDS };
}

/** A clip takes the saved voice's place. Tells what whoever picked it should say; a refused clip changes nothing. */
export async function setReferenceFile(file: File | null | undefined): Promise<ReferencePickResult> {
  const pick = ++latestPick;
  if (!file) {
    replace(EMPTY);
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
    patchCloneSettings({ selectedProfileId: null, refText: '', instruct: '' });
    replace({ file, durationSeconds: result.durationSeconds, objectUrl: createObjectUrl(file) });
  }
  return result;
}
