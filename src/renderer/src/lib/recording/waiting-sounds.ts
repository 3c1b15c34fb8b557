import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { readDraft, writeDraft } from '../storage/local-store.ts';
import type { DraftKey } from '../storage/stored-keys.ts';

const WAITING = 'waiting-speech' satisfies DraftKey;
const waitingNumbers = () => (readDraft(WAITING) as { numbers: number[] } | undefined)?.numbers ?? [];
const waitingSound = (number: number) => readDraft(`${WAITING}/${number}`);
const readWaiting = () => waitingNumbers().map(waitingSound) as File[];

/** Whole recordings that exist nowhere else and are still to become a text, the newest first. */
export const waitingSounds = createStore<readonly File[]>(readWaiting);
export const useWaitingSounds = (): readonly File[] => useStore(waitingSounds);

function writeWaiting(numbers: number[]): void {
  writeDraft(WAITING, { numbers });
  waitingSounds.setState(readWaiting(), true);
}

/** Neither a quit nor another recording takes it, until it is let go. */
export function keepWaiting(sound: File): void {
  const numbers = waitingNumbers();
  const number = Math.max(-1, ...numbers) + 1;
  writeDraft(`${WAITING}/${number}`, sound);
  writeWaiting([number, ...numbers]);
}

/** It has become a text, or nobody wants it. Others than waiting sounds are left alone. */
export function letGo(sound: File): void {
  const numbers = waitingNumbers();
  const number = numbers.find((one) => waitingSound(one) === sound);
  if (number === undefined) return;
  writeDraft(`${WAITING}/${number}`, null);
  writeWaiting(numbers.filter((one) => one !== number));
}
