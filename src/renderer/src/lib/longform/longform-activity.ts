import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import type { Translate } from '#page/i18n/index.ts';
import type { PageAddress } from '../pages/addresses.ts';

/** A story or an audiobook that is being spoken, for whoever has moved on to another page. */
export interface LongformActivity {
  mode: 'stories' | 'audiobook';
  /** May be empty. */
  title: string;
  /** "starting", "assembling", or another step of the making. */
  stage: string;
  completed: number;
  total: number;
  percent: number;
}

const store = createStore<LongformActivity | null>(() => null);
let stopRunning: (() => void) | null = null;

const FIELDS = ['mode', 'title', 'stage', 'completed', 'total', 'percent'] as const;
const isSame = (one: LongformActivity | null, other: LongformActivity | null) =>
  one === other || (one !== null && other !== null && FIELDS.every((field) => one[field] === other[field]));

/** Called at every step, and with null at the end. */
export function publishLongformActivity(activity: LongformActivity | null, stop: (() => void) | null): void {
  stopRunning = stop;
  if (!isSame(store.getState(), activity)) store.setState(activity, true);
}

export const stopLongformActivity = (): void => stopRunning?.();

export const useLongformActivity = (): LongformActivity | null => useStore(store);

export const longformRoute = (mode: LongformActivity['mode']): PageAddress =>
  mode === 'stories' ? '/stories' : '/audiobook';

export function longformActivityStatus(t: Translate, { stage, completed, total }: LongformActivity): string {
  if (stage === 'assembling') return t('audiobook.assembling');
  if (stage === 'starting' || !total) return t('audiobook.starting');
  return t('audiobook.progress_summary', { current: Math.min(completed + 1, total), total });
}
