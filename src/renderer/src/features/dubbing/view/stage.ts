/*
 * Turns the state of a dub's session into what a progress display needs: whether it is busy, the
 * key of the words for the present step, and a percentage. The functions keep no state, and they
 * return keys, which the caller has to translate. An agent's pass takes precedence over the phase,
 * and the preparing phase is told apart further by the type of its event.
 */
import type { PlainKey } from '#page/i18n/index.ts';
import { isSettled, type DubPhase, type DubSession } from '#page/lib/dubbing/session-fields.ts';

export const isBusy = ({ phase }: Pick<DubSession, 'phase'>): boolean => !isSettled(phase);

const PREPARING: readonly [beginning: string, key: PlainKey][] = [
  ['download', 'dub.prep_download'],
  ['extract', 'dub.prep_extract'],
  ['demucs', 'dub.prep_demucs'],
  ['scene', 'dub.prep_scene'],
];

/**
 * Apart from 'cached', which must match whole, types are matched by their beginning. Anything that
 * isn't a string becomes '', which matches no beginning and so ends at the general key.
 */
export function preparationStageKey(type: unknown): PlainKey {
  const name = typeof type === 'string' ? type : '';
  if (name === 'cached') return 'dub.prep_cached';
  return PREPARING.find(([beginning]) => name.startsWith(beginning))?.[1] ?? 'dub.prep_preparing';
}

const PASSES = {
  measuring: 'dub.agent_measuring',
  adapting: 'dub.agent_adapting',
  rerendering: 'dub.agent_rerendering',
} as const;

const STAGES: Partial<Record<DubPhase, PlainKey>> = {
  transcribing: 'dub_workflow.transcribing_audio',
  translating: 'dub.translating',
  cleaning: 'dub.cleaning_up',
  mirroring: 'dub.copying_delivery',
  generating: 'dub_workflow.generating_dub',
};

/** What is being done now, in words. */
export function stageKey({ phase, event, agentPass }: Pick<DubSession, 'phase' | 'event' | 'agentPass'>): PlainKey {
  if (agentPass) return PASSES[agentPass.stage];
  if (phase === 'preparing') return preparationStageKey(event?.type);
  return STAGES[phase] ?? 'common.loading';
}

/** From 0 to 100, or null while the step can't tell. */
export function progressPercent({ event }: Pick<DubSession, 'event'>): number | null {
  if (!event) return null;
  const { percent, current, total } = event;
  const clamp = (value: number) => Math.round(Math.min(100, Math.max(0, value)));
  if (typeof percent === 'number') return clamp(percent);
  // Number.isFinite doesn't convert, so a missing count or one given as a string yields null, as
  // does a total of 0, which would spoil the division. With 3 of 8, 37.5 is rounded to 38.
  if (!Number.isFinite(current) || !Number.isFinite(total) || Number(total) <= 0) return null;
  return clamp((Number(current) / Number(total)) * 100);
}
