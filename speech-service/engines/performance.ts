/*
 * Turns a choice of speed against quality into the number of steps for speech. One function works
 * out the choices to be stored, without storing them; the other reads the stored ones and
 * describes what they come to for the engine now speaking. A tier for speech alone outranks the
 * global one, and “auto” stands for a fixed tier, whatever the machine.
 */
import { availableParallelism } from 'node:os';
import { FIRST_ENGINE, TIERED_ENGINES } from '#shared/utils/models-and-engines.ts';
import type { ModelFamily } from '#shared/wire/models.ts';
import type { PerformanceProfileState, PerformanceTier } from '#shared/wire/performance.ts';
import { isRoomy, readMemory } from '../machine/memory.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import type { TierChoices } from '../state/choices.ts';
import { say, sayPhrase } from '../texts.ts';

/** Every machine that runs this service is fast enough for the engines' best quality. */
const AUTO: PerformanceTier = 'quality';
const STEPS: Record<PerformanceTier, number> = { fast: 8, balanced: 16, quality: 32, max: 64 };

/** Their engines stay as they were chosen. */
const UNTOUCHED = ['asr', 'translation', 'dictation', 'diarisation'];

export function chooseTier(
  before: TierChoices = { global: 'auto' },
  tier: PerformanceTier | 'auto',
  family?: ModelFamily,
): TierChoices {
  // A choice for everything drops an earlier one for speech: { global: 'auto', tts: 'max' } with
  // “fast” becomes { global: 'fast' }. Kept, the old `tts` would still win below.
  if (!family) return { global: tier };
  if (family !== 'tts') throw new Refusal(422, say('Only speech has tiers here'));
  if (tier === 'auto') throw new Refusal(422, say('Only the choice for everything can be automatic'));
  return { ...before, [family]: tier };
}

/** What the choice comes to for the engine that speaks. Nothing else here has tiers. */
export function describeTiers({ preferences, activeEngine, conditions }: Service): PerformanceProfileState {
  const { global, tts }: TierChoices = preferences.choices.performance ?? { global: 'auto' };
  const { id, model, display_name } = activeEngine;
  const roomy = isRoomy(conditions);
  // Memory only colours the verdict; it doesn't lower the tier.
  const verdict = roomy ? 'fits' : 'limited';
  // With { global: 'auto', tts: 'fast' } this gives “fast”, so 8 steps and no postprocessing; with
  // “auto” alone it gives “quality”, so 32 steps with it. An engine without tiers gets neither,
  // and its target names the first engine instead.
  const tier = tts ?? (global === 'auto' ? AUTO : global);
  const applies = TIERED_ENGINES.includes(id);
  return {
    global,
    effective: { tts: tier },
    implemented_families: ['tts'],
    applicable_families: applies ? ['tts'] : [],
    selections: { tts: { engine: id, model, label: sayPhrase(display_name) } },
    targets: { tts: applies ? { steps: STEPS[tier], postprocess: tier !== 'fast' } : { engine: FIRST_ENGINE } },
    tts_tiered_engines: TIERED_ENGINES,
    plan: {
      status: verdict,
      resolved: AUTO,
      max_status: verdict,
      families: {
        tts: { reason: roomy ? 'fits' : 'memory' },
        ...Object.fromEntries(UNTOUCHED.map((family) => [family, { reason: 'kept' as const }])),
      },
      hardware: { ram_gb: Math.round(readMemory(conditions).totalGb), cpu_threads: availableParallelism() },
    },
  };
}
