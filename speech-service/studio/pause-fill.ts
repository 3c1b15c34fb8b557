import { PAUSE_FILLS, type PauseFillState } from '#shared/wire/pause-fill.ts';
import type { Service } from '../service.ts';

const VARIABLE = 'KESTRANE_PAUSE_FILL';

/** What pauses are filled with; the environment that the service was started in has the last word. */
export function pauseFillOf({ preferences }: Pick<Service, 'preferences'>): PauseFillState {
  const pinned = process.env[VARIABLE]?.trim();
  const fixed = PAUSE_FILLS.find((fill) => fill === pinned?.toLowerCase());
  return { mode: fixed ?? preferences.choices.pause_fill ?? 'room_tone', env_pinned: fixed !== undefined };
}
