import * as v from 'valibot';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { setCloneSetting } from '#page/lib/clone-settings.ts';
import { readStored, writeStored } from '#page/lib/storage/stored-text.ts';
import { readKept, soundEntries } from '#shared/utils/stored.ts';
import { recordRenderSample, speedKey, type RenderSample } from './render-speed.ts';

/** What the offer of quicker settings after a slow take goes by. */
export interface QualityOfferState {
  /** Engines for which it was declined for good. */
  muted: readonly string[];
  /** Engines for which it was declined for now. */
  dismissed: readonly string[];
  lastTake: (RenderSample & { engineId: string; key: string }) | null;
  /** The reduction in force, from the steps before the first one. */
  applied: { engineId: string; from: number; to: number } | null;
  /** Grows with every take, for those who read the stored samples. */
  version: number;
}

export const QUALITY_OFFER_STORAGE_KEY = 'ondrelle.quality-offer.v1';

const stored = v.object({ muted: soundEntries(v.string()) });

export const qualityOfferStore = createStore<QualityOfferState>(() => ({
  ...readKept(stored, readStored(QUALITY_OFFER_STORAGE_KEY)),
  dismissed: [],
  lastTake: null,
  applied: null,
  version: 0,
}));

export const useQualityOffer = (): QualityOfferState => useStore(qualityOfferStore);

const joined = (list: readonly string[], engineId: string) => (list.includes(engineId) ? list : [...list, engineId]);

export function recordTakeSpeed(engineId: string, device: string | null | undefined, sample: RenderSample): void {
  const key = speedKey(engineId, device);
  recordRenderSample(key, sample);
  qualityOfferStore.setState(({ version }) => ({ lastTake: { ...sample, engineId, key }, version: version + 1 }));
}

export function applyFasterSettings(engineId: string, from: number, to: number): void {
  setCloneSetting('steps', to);
  qualityOfferStore.setState(({ applied }) => ({
    lastTake: null,
    applied: { engineId, from: applied?.engineId === engineId ? applied.from : from, to },
  }));
}

export function restoreBestQuality(): void {
  setCloneSetting('steps', null);
  qualityOfferStore.setState({ applied: null });
}

export function keepBestQuality(engineId: string): void {
  qualityOfferStore.setState(({ dismissed }) => ({ lastTake: null, dismissed: joined(dismissed, engineId) }));
}

export function dontAskAgain(engineId: string): void {
  const muted = joined(qualityOfferStore.getState().muted, engineId);
  qualityOfferStore.setState({ muted, lastTake: null });
  writeStored(QUALITY_OFFER_STORAGE_KEY, JSON.stringify({ muted: [...muted] } satisfies v.InferOutput<typeof stored>));
}
