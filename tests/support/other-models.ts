/*
 * Builds made-up catalogue entries around one shared free licence, each set apart by a condition
 * such as its size, its terms or an open review. `withTerms` instead copies a real entry and swaps
 * the licence in the copy, so the catalogue's own entry stays as it is.
 */
import { findModel, type Model } from '#speech/models/catalogue.ts';
import type { Licence } from '#speech/models/licences.ts';

/** Rows of the catalogue for what no real model shows: the condition `models` takes them. */

const FREE: Licence = {
  license: 'Free use',
  license_category: 'commercial',
  credit: 'Somebody',
  review_status: 'cleared',
  text: 'You may use this model for any purpose.',
};

/**
 * `more` comes last and replaces whole fields, so a changed licence must be given complete, as by
 * spreading `FREE`.
 */
const row = (name: string, more: Partial<Model> = {}): Model => ({
  repo_id: `example/${name.toLowerCase()}`,
  label: name,
  role: 'tts',
  megabytes: 1,
  note: '',
  licence: FREE,
  source: { repository: `example/${name.toLowerCase()}`, files: ['weights.bin'] },
  ...more,
});

export const PLAIN = row('Plain');
export const LARGE = row('Large', { megabytes: 2 ** 30 });
const WITH_CONSENT: Licence = {
  ...FREE,
  license: 'Free use with consent',
  license_category: 'conditions',
  text: 'You may use this model if everybody whose voice you copy has agreed to it.',
};
export const CONSENT = row('Consent', { licence: WITH_CONSENT });
/**
 * Two conditions at once: gated itself, and built on a model that asks for consent.
 */
export const GATED = row('Gated', { gated: true, builds_on: [CONSENT.repo_id] });
export const UNREVIEWED = row('Unreviewed', {
  licence: { ...FREE, review_status: 'pending', blockers: ['terms_unverified'] },
});

/** A real model, as if one had to agree to its terms. */
export const withTerms = (repoId: string): Model => ({ ...findModel(repoId)!, licence: WITH_CONSENT });

export const OTHER_MODELS: readonly Model[] = [PLAIN, LARGE, CONSENT, GATED, UNREVIEWED];
export const WEIGHTS = Buffer.alloc(600_000, 7);
