/*
 * Reads and changes one number, with the same answer type for both.
 */
import { integer } from '../fields.ts';
import type { HistoryCap } from '../history-cap.ts';
import { gives, route } from '../route.ts';

export const read = route('GET /api/settings/history-retention', {
  summary: 'How many takes are kept; 0 keeps all',
  gives: gives<HistoryCap>(),
});

/**
 * `cap` is required, so keeping all takes is asked for with 0, not by leaving it out.
 */
export const change = route('PUT /api/settings/history-retention', {
  summary: 'Choose how many takes are kept; older ones go at once, with their sound',
  json: { cap: integer },
  gives: gives<HistoryCap>(),
});
