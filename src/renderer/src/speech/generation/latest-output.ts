import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { activePlaybackSource, stopActivePlayback } from '#page/lib/audio/playback-owner.ts';
import { createObjectUrl, revokeObjectUrl } from '#page/lib/files/object-url.ts';
import type { SpeechKind } from '../speech-kinds.ts';
import type { GenerateResult } from './generate-clone.ts';

/** How its player is known to the page. */
export const OUTPUT_SOURCE = 'output';

/** Whose voice a take has. */
export interface TakeSpeaker {
  kind: SpeechKind;
  /** The saved voice, if it is one. */
  profileId?: string | null | undefined;
  /** The name of a voice that comes with the engine. */
  builtIn?: string | undefined;
  /** It speaks to whoever enters the studio for the first time, and nobody has asked for the take. */
  greeting?: boolean | undefined;
}

/** The newest finished take. It stays until the next one is there or it is closed. */
export interface LatestOutput {
  result: GenerateResult | null;
  objectUrl: string | null;
  /** Its script as typed. */
  text: string;
  speaker: TakeSpeaker | null;
}

const EMPTY: LatestOutput = { result: null, objectUrl: null, text: '', speaker: null };

export const outputStore = createStore<LatestOutput>(() => EMPTY);

export const useLatestOutput = (): LatestOutput => useStore(outputStore);

function replace(next: LatestOutput): void {
  revokeObjectUrl(outputStore.getState().objectUrl);
  outputStore.setState(next, true);
}

export const setLatestOutput = (result: GenerateResult, text: string, speaker: TakeSpeaker): void =>
  replace({ result, objectUrl: createObjectUrl(result.blob), text, speaker });

export const clearLatestOutput = (): void => replace(EMPTY);

/** Takes it off the page, and its sound with it. */
export function closeLatestOutput(): void {
  if (activePlaybackSource() === OUTPUT_SOURCE) stopActivePlayback();
  clearLatestOutput();
}
