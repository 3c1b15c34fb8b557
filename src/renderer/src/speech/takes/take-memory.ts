import * as v from 'valibot';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { tr } from '#page/i18n/index.ts';
import { announce } from '#page/lib/announce.ts';
import {
  cloneSettingsStore,
  DEFAULT_CLONE_SETTINGS,
  patchCloneSettings,
  soundCloneSettings,
  type CloneSettings,
} from '#page/lib/clone-settings.ts';
import { clipTitle, displayTitle } from '#page/lib/format/titles.ts';
import { setWorkspace } from '#page/lib/layout/workspace-layout.ts';
import { localStore } from '#page/lib/storage/local-store.ts';
import { setClipAside } from '#page/lib/voices/reference-clip.ts';
import { readSound, soundValues, usually } from '#shared/utils/stored.ts';
import type { HistoryTake } from '#shared/wire/takes.ts';
import { noteReplacedScript } from '../composer/replaced-script.ts';

export const TAKE_SETTINGS_KEY = 'ondrelle.take-settings.v1';
const MAX_TAKES = 200;

type Key = keyof CloneSettings;

const openTakeStore = createStore<HistoryTake | null>(() => null);

/** Shows the details of one earlier take, or closes them. */
export const openTake = (take: HistoryTake | null): void => openTakeStore.setState(take, true);
export const selectedTake = openTakeStore.getState;
export const useSelectedTake = (): HistoryTake | null => useStore(openTakeStore);

/** Shows the sample of the voice in use, in the place of whatever else stands beside the page. */
export function showVoiceSample(): void {
  openTake(null);
  setWorkspace({ panel: 'voice', editingProfileId: null });
}

/**
 * The application's own preferences are no part of how a take was made. Its script is in the history: two hundred long
 * ones would fill the page's storage, and then nothing more could be saved there.
 */
function lasting(settings: Partial<CloneSettings>) {
  const { autoPlay: _, showOverrides: _shown, text: _text, durationText: _timed, ...rest } = settings;
  return rest;
}

const memories = soundValues(
  v.looseObject({
    /**
     * When it was first stored. The order of the record can't tell: ids made of digits come first in it whatever their
     * age. Entries from before have no number and count as the oldest.
     */
    order: usually(v.number(), 0),
  }),
);

const readMemory = () => readSound(memories, JSON.parse(localStore.getItem(TAKE_SETTINGS_KEY) ?? '{}'));

/** Keeps how a take was made, so that it can be made again. The oldest of more than 200 are forgotten. */
export function rememberTake(id: string | null | undefined, settings: CloneSettings): void {
  if (!id) return;
  try {
    const { [id]: known, ...others } = readMemory();
    const rest = Object.entries(others).toSorted(([, one], [, other]) => one.order - other.order);
    const order = known?.order ?? Math.max(0, ...rest.map(([, other]) => other.order)) + 1;
    const kept = Object.fromEntries(rest.slice(1 - MAX_TAKES));
    localStore.setItem(TAKE_SETTINGS_KEY, JSON.stringify({ ...kept, [id]: { ...lasting(settings), order } }));
  } catch {
    // The take itself is in the history; only its recipe is missing there.
  }
}

function readEntry(id: string): Partial<CloneSettings> | null {
  try {
    const memory = readMemory();
    return Object.hasOwn(memory, id) ? lasting(soundCloneSettings(memory[id]!)) : null;
  } catch {
    return null;
  }
}

const hasWholeEmotion = ({ emotionMode, emotionText, emotionVector }: Partial<CloneSettings>) =>
  emotionMode === 'none' ||
  (emotionMode === 'text' && Boolean(emotionText?.trim())) ||
  (emotionMode === 'vector' && emotionVector !== undefined);

/** The settings that make the take again. What isn't remembered of it is left out, and so stays as it is. */
export function takeSettings(item: HistoryTake): Partial<CloneSettings> {
  const { emotionMode, emotionText, emotionAlpha, emotionVector, direction } = DEFAULT_CLONE_SETTINGS;
  const noEmotion = { emotionMode, emotionText, emotionAlpha, emotionVector };
  const remembered = readEntry(item.id);
  const identity = {
    text: item.text,
    // Older takes know only what was spoken in the end.
    language: item.chosen_language || remembered?.language || item.language || 'Auto',
    instruct: item.instruct ?? '',
    selectedProfileId: item.profile_id ?? null,
    refText: '',
  };
  if (!remembered) return { ...noEmotion, direction, ...identity };
  return {
    direction,
    ...noEmotion,
    ...remembered,
    ...(!hasWholeEmotion(remembered) && noEmotion),
    ...identity,
    ...(remembered.duration !== undefined && { durationText: item.text }),
    // The history holds style and direction joined into one instruction.
    ...(remembered.direction?.trim() && remembered.instruct !== undefined && { instruct: remembered.instruct }),
  };
}

/** Puts the composer back to how it was for a cloned take. What stood there can be brought back. */
export function reuseTake(item: HistoryTake): void {
  const settings = takeSettings(item);
  const current = cloneSettingsStore.getState();
  const before = Object.fromEntries(Object.keys(settings).map((key) => [key, current[key as Key]]));
  const clip = setClipAside();
  noteReplacedScript({ before: { ...before, text: current.text }, after: item.text, clip: clip?.id ?? null });
  patchCloneSettings(settings);
  openTake(null);
  announce(tr('clone.history_reused', { title: clipTitle(displayTitle(item.text)), undo: tr('scriptEdit.undo') }));
}
