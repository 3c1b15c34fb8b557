/*
 * Reads and changes what pauses are filled with.
 */
import { oneOf } from '../fields.ts';
import { PAUSE_FILLS, type PauseFillState } from '../pause-fill.ts';
import { gives, route } from '../route.ts';

export const read = route('GET /api/settings/pause-fill', {
  summary: 'What pauses are filled with',
  gives: gives<PauseFillState>(),
});

/**
 * The choices come from `PAUSE_FILLS`, so a value added there is admitted here too.
 */
export const change = route('PUT /api/settings/pause-fill', {
  summary: 'Choose what pauses are filled with',
  json: { mode: oneOf(...PAUSE_FILLS) },
  gives: gives<PauseFillState>(),
});
