import { createHash } from 'node:crypto';
import type { LicenceInfo } from '#shared/wire/model-terms.ts';

/** The terms under which a model may be used, as its page on the hub states them. */
export interface Licence
  extends
    Required<Pick<LicenceInfo, 'license' | 'license_category' | 'credit' | 'review_status'>>,
    Pick<
      LicenceInfo,
      'commercial_inference' | 'commercial_outputs' | 'evidence_checked_at' | 'notes' | 'variants' | 'blockers'
    > {
  /** The whole text that is agreed to. */
  text: string;
}

const OWN = 'The makers of Ondrelle';

const free: Licence = {
  license: 'Free use',
  license_category: 'commercial',
  commercial_inference: 'allowed',
  commercial_outputs: 'allowed',
  credit: OWN,
  review_status: 'cleared',
  evidence_checked_at: '2026-11-16T09:00:00Z',
  text: 'You may use this model and what it makes for any purpose, paid work included.',
};

const consent: Licence = {
  license: 'Free use with consent',
  license_category: 'conditions',
  commercial_inference: 'allowed with conditions',
  commercial_outputs: 'allowed with conditions',
  credit: OWN,
  review_status: 'cleared',
  evidence_checked_at: '2026-11-16T09:00:00Z',
  notes: 'Speak only as people who have agreed to it.\nName the model where its voices are published.',
  text: 'You may use this model, also for paid work, if everybody whose voice you copy has agreed to it, and if you name the model wherever you publish what it made.',
};

const privateUse: Licence = {
  license: 'CC-BY-NC-4.0',
  license_category: 'noncommercial',
  commercial_inference: 'noncommercial only',
  commercial_outputs: 'restricted',
  credit: 'The owners of the original model',
  review_status: 'pending',
  blockers: ['terms_unverified', 'artifact_manifest_unverified'],
  text: 'You may use this model for private and research work. Paid work needs the permission of its owners.',
};

const mixed: Licence = {
  ...consent,
  license: 'Several licences',
  review_status: 'pending',
  variants: [
    {
      id: 'small',
      label: 'Small weights',
      license_category: 'commercial',
      observations: { license_status: 'Stated on the model page' },
    },
    {
      id: 'large',
      label: 'Large weights',
      license_category: 'noncommercial',
      observations: { output_terms: 'What it makes may not be sold' },
    },
  ],
  blockers: ['variant_provenance_unverified', 'runtime_revision_unverified'],
  text: 'The small weights may be used for any purpose, the large ones for private and research work only.',
};

const unstated: Licence = {
  license: 'Not stated',
  license_category: 'unknown',
  credit: 'Unknown',
  review_status: 'pending',
  blockers: ['component_closure_incomplete', 'terms_unverified'],
  text: 'The owners of this model have not said how it may be used. Ask them before you do.',
};

export const LICENCES = { free, consent, privateUse, mixed, unstated } satisfies Record<string, Licence>;

export const digestOf = (value: unknown) =>
  `sha256:${createHash('sha256')
    .update(typeof value === 'string' ? value : JSON.stringify(value))
    .digest('hex')}`;
