import * as v from 'valibot';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { tr } from '#page/i18n/index.ts';
import { createObjectUrl, revokeObjectUrl } from '#page/lib/files/object-url.ts';
import { keptFile, keptFiles } from '#page/lib/storage/kept-files.ts';
import { readDraft, writeDraft } from '#page/lib/storage/local-store.ts';
import { ifSound, readSound, usually, growing } from '#shared/utils/stored.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import { cloneSettingsStore, patchCloneSettings } from '../clone-settings.ts';
import { findClipFault } from './clip-fault.ts';
import { forgetNewVoice, hasNewVoiceDraft } from './new-voice-draft.ts';
import { readClip } from './read-clip.ts';

/** The unsaved clip that speaks for a voice. A reload or a quit leaves it where it is. */
export interface ReferenceClipState extends Pick<UnsavedClip, 'durationSeconds' | 'recorded' | 'part' | 'once'> {
  file: File | null;
  objectUrl: string | null;
  /** What is entered about the clip is kept under it. A part that is cut out of the clip has it, too. */
  id?: string;
  /** A newly picked clip is being measured. */
  pending?: true;
  /** The backend can't read it. */
  refused?: true;
  /** The clip that spoke was saved as this voice, which speaks in its place: nobody chose another one. */
  savedAs?: string;
}

/** An unsaved clip as it is kept, with what describes it. */
const unsavedClip = growing({
  ...keptFile.entries,
  durationSeconds: usually(v.nullable(v.number()), null),
  /** It was recorded here, and is nowhere else. */
  recorded: ifSound(v.boolean()),
  /** It was cut out of something longer. */
  part: ifSound(v.boolean()),
  /** It is used as it is: nobody asks again whether to save it. */
  once: ifSound(v.literal(true)),
  refText: usually(v.string(), ''),
  instruct: usually(v.string(), ''),
});
type UnsavedClip = v.InferOutput<typeof unsavedClip>;

export interface ReferencePickResult {
  ok: boolean;
  durationSeconds: number | null;
  tooLong: boolean;
  /** Why no voice can be learnt from it. */
  unreadable?: string;
  /** As nothing is to be heard in it. */
  silent?: true;
  /** The same sound as the window can play and keep it, to use in place of the picked file. */
  playable?: File;
}

/** Longer clips are refused. */
export const REF_HARD_MAX_SECONDS = 75;
/** Longer clips are taken, though the engine may use only a part. */
export const CLONE_MAX_SECONDS = 15;

const EMPTY: ReferenceClipState = { file: null, durationSeconds: null, objectUrl: null };

/** Each is there until it is saved or removed, whether it speaks or another voice does. */
const clips = keptFiles('clip', unsavedClip);

function speaking(unsaved: UnsavedClip): ReferenceClipState {
  const { refText: _, instruct: __, ...clip } = unsaved;
  return { ...clip, objectUrl: createObjectUrl(clip.file) };
}

const speaker = v.object({ speaks: ifSound(v.string()) });

export const referenceStore = createStore<ReferenceClipState>(() => {
  const { speaks } = readSound(speaker, readDraft('clip'));
  const clip = clips.getAll().find(({ id }) => id === speaks);
  return clip ? speaking(clip) : EMPTY;
});
/** Whether the microphone is recording a clip. */
export const recordingBusyStore = createStore<boolean>(() => false);

/** Only the newest pick may change the state: clips can be dropped faster than they are measured. */
let latestPick = 0;

/** Grows with every choice of a saved voice, also of the one that speaks already. */
const choiceStore = createStore<number>(() => 0);

export const useProfileChoices = (): number => useStore(choiceStore);
export const useReference = (): ReferenceClipState => useStore(referenceStore);
const without = (all: readonly UnsavedClip[], speaks: string | undefined) => all.filter(({ id }) => id !== speaks);
/** The unsaved clips that gave way to another voice. */
export const clipsAside = (): UnsavedClip[] => without(clips.getAll(), referenceStore.getState().id);
export const useClipsAside = (): UnsavedClip[] => without(clips.useAll(), useReference().id);
export const useRecordingBusy = (): boolean => useStore(recordingBusyStore);
export const setRecordingBusy = (busy: boolean): void => recordingBusyStore.setState(busy, true);

/** The clip that speaks, as it is kept. */
function speakingClip(): UnsavedClip | undefined {
  const { objectUrl: _, pending: __, refused: ___, id, file, ...clip } = referenceStore.getState();
  const { refText, instruct } = cloneSettingsStore.getState();
  return id && file ? { id, file, ...clip, refText, instruct } : undefined;
}

/** Another clip speaks, or none. */
function speak(next: ReferenceClipState): void {
  revokeObjectUrl(referenceStore.getState().objectUrl);
  referenceStore.setState(next, true);
  writeDraft('clip', { speaks: next.id });
}

export function removeClipAside(clip: UnsavedClip): void {
  clips.letGo(clip);
  forgetNewVoice(clip.id);
}

/** Nobody wants the clip that speaks. */
export function clearReference(): void {
  latestPick += 1;
  const clip = speakingClip();
  speak(EMPTY);
  if (clip) removeClipAside(clip);
}

/** A picked file in which there is no work is still where it came from: of those only the last one waits. */
const isKnown = ({ id, recorded, part, once, instruct }: UnsavedClip) =>
  !recorded && (once || !(part || instruct || hasNewVoiceDraft(id)));

/** A picked file that the backend can't read doesn't wait, unless somebody uses it all the same. */
export function noteRefusedClip(file: File): void {
  if (referenceStore.getState().file === file) referenceStore.setState({ refused: true });
}

/** Makes room for another voice, which may be the clip `next`. Gives the clip that spoke until now. */
export function setClipAside(next?: UnsavedClip): UnsavedClip | undefined {
  latestPick += 1;
  const clip = speakingClip();
  const { refused } = referenceStore.getState();
  speak(EMPTY);
  if (!clip) return undefined;
  if (refused && !clip.recorded && !clip.once) {
    removeClipAside(clip);
    return undefined;
  }
  if (isKnown(clip))
    for (const one of clipsAside()) if (isKnown(one) && one.id !== clip.id && one !== next) removeClipAside(one);
  clips.keep(clip);
  return clip;
}

export function takeUpClip(clip: UnsavedClip): void {
  setClipAside(clip);
  const { refText, instruct } = clip;
  patchCloneSettings({ selectedProfileId: null, refText, instruct });
  speak(speaking(clip));
}

/** The clip is used as it is. */
export function keepClipUnsaved(): void {
  referenceStore.setState({ once: true });
  const clip = speakingClip();
  if (clip) clips.keep(clip);
}

type SpeakingVoice = Pick<VoiceProfile, 'id' | 'ref_text' | 'instruct'>;

/** The language stays: it belongs to the script. */
const describeVoice = ({ id, ref_text, instruct }: SpeakingVoice): void =>
  patchCloneSettings({ selectedProfileId: id, refText: ref_text ?? '', instruct: instruct ?? '' });

/** The clip was saved as a voice. While that took its time another clip may have come to speak, or to be picked. */
export function replaceBySaved(clipId: string, voice: SpeakingVoice): void {
  const { id, pending } = referenceStore.getState();
  if (id === clipId) {
    describeVoice(voice);
    speak({ ...EMPTY, savedAs: voice.id, ...(pending && { pending }) });
  }
  const clip = clips.getAll().find((one) => one.id === clipId);
  if (clip) removeClipAside(clip);
}

/** A saved voice takes the clip's place. */
export function selectCloneProfile(voice: SpeakingVoice): void {
  setClipAside();
  describeVoice(voice);
  choiceStore.setState((choices) => choices + 1, true);
}

/** The browser would keep a picked file by its path only, and there it may change. */
const copyOf = async (file: File) => new File([await file.arrayBuffer()], file.name, file);

/** Whether a clip has something to hear and is short enough. One whose length can't be told is taken. */
export async function checkClip(file: File): Promise<ReferencePickResult> {
  const read = await readClip(file);
  const seconds = read.durationSeconds ?? 0;
  const tooLong = seconds > CLONE_MAX_SECONDS;
  if (read.unreadable || seconds > REF_HARD_MAX_SECONDS) return { ...read, ok: false, tooLong };
  const playable = await copyOf(read.playable ?? file).catch(() => undefined);
  if (!playable) return { ...read, ok: false, tooLong, unreadable: tr('trimmer.audio_load_failed') };
  const fault = await findClipFault(playable);
  if (!fault) return { ...read, ok: true, tooLong, playable };
  const { reason, ...silent } = fault;
  return { ...read, ok: false, tooLong, unreadable: reason, ...silent };
}

interface AboutClip extends Pick<ReferenceClipState, 'id' | 'recorded' | 'part'> {
  instruct?: string;
}

/** A clip takes the present voice's place. Tells what whoever picked it should say; a refused clip changes nothing. */
export async function setReferenceFile(file: File, about: AboutClip = {}): Promise<ReferencePickResult> {
  const pick = ++latestPick;
  referenceStore.setState({ pending: true });
  const result = await checkClip(file);
  if (pick !== latestPick) return result;
  const { pending: _, ...measured } = referenceStore.getState();
  referenceStore.setState(measured, true);
  if (!result.ok) return result;
  const { id = crypto.randomUUID(), instruct = '', recorded = false, part = false } = about;
  if (id !== measured.id) setClipAside();
  patchCloneSettings({ selectedProfileId: null, refText: '', instruct });
  const clip = result.playable ?? file;
  speak({ id, recorded, part, file: clip, durationSeconds: result.durationSeconds, objectUrl: createObjectUrl(clip) });
  clips.keep(speakingClip()!);
  return result;
}

/** Only the words are others in a part of the clip: its speaker, and what was entered about them, stay. */
export function replaceByPart(part: File): Promise<ReferencePickResult> {
  const { instruct } = cloneSettingsStore.getState();
  return setReferenceFile(part, { ...referenceStore.getState(), part: true, instruct });
}
