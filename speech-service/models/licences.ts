/*
 * Holds the terms of each licence as plain data and makes the digests by which texts and plans are
 * compared. Entries are put together by spreading a few shared presets, so a change to a preset
 * reaches each entry that spreads it. The spreads copy only the top level: the `blockers` array is
 * one and the same object in all entries and must not be changed in place.
 */
import { createHash } from 'node:crypto';
import type { LicenceInfo } from '#shared/wire/model-terms.ts';
import { HUB } from '../hub/source.ts';

/** The terms under which a model may be used, as its makers state them. */
export interface Licence
  extends
    Required<Pick<LicenceInfo, 'license' | 'license_category' | 'credit' | 'review_status'>>,
    Pick<
      LicenceInfo,
      | 'commercial_inference'
      | 'commercial_outputs'
      | 'evidence_checked_at'
      | 'evidence_url'
      | 'notes'
      | 'variants'
      | 'blockers'
    > {
  /** The whole text that is agreed to, where it isn't read at `evidence_url`. */
  text?: string;
}

/** Nobody has compared the documents themselves yet, byte by byte. */
const UNREVIEWED = { review_status: 'pending', blockers: ['terms_unverified'] };
/**
 * Spread before `license` in the entries that use it. A later field of the same name would win,
 * yet keep the place the spread gave it.
 */
const ALLOWED = { license_category: 'commercial', commercial_inference: 'allowed', commercial_outputs: 'allowed' };
/**
 * Spread after `license`, so these entries have their keys in another order than those built on
 * `ALLOWED`. Moving the spread would leave the values alone but alter the JSON text, and with it
 * any digest of the entry.
 */
const CONDITIONAL = {
  license_category: 'conditions',
  commercial_inference: 'allowed with conditions',
  commercial_outputs: 'allowed with conditions',
};
/**
 * `unread` spreads none of these three presets, so it has no `commercial_inference` or
 * `commercial_outputs` at all.
 */
const PRIVATE = {
  license_category: 'noncommercial',
  commercial_inference: 'noncommercial only',
  commercial_outputs: 'restricted',
};

/** Whoever has agreed is asked again when a field changes, or its place among the others. */
export const LICENCES = {
  builtIn: {
    ...UNREVIEWED,
    ...ALLOWED,
    license: 'GPL-3.0-or-later',
    credit: 'eSpeak NG',
    evidence_url: 'https://www.gnu.org/licenses/gpl-3.0.html',
    notes: 'The licence is about the program, not about what it says.',
  },
  whisper: {
    ...UNREVIEWED,
    ...ALLOWED,
    license: 'MIT',
    credit: 'OpenAI',
    evidence_url: 'https://github.com/openai/whisper/blob/main/LICENSE',
  },
  parakeet: {
    ...UNREVIEWED,
    ...ALLOWED,
    license: 'CC-BY-4.0',
    credit: 'NVIDIA',
    evidence_url: 'https://creativecommons.org/licenses/by/4.0/legalcode',
    notes: 'Name its makers when you pass the model on.',
  },
  speakers: {
    ...UNREVIEWED,
    ...ALLOWED,
    license: 'MIT, Apache-2.0',
    credit: 'pyannote, 3D-Speaker',
    evidence_url: `${HUB}/pyannote/segmentation-3.0`,
    variants: [
      {
        id: 'segmentation',
        label: 'Who speaks when: MIT',
        license_category: 'commercial',
        evidence_url: `${HUB}/pyannote/segmentation-3.0`,
      },
      {
        id: 'embedding',
        label: 'Whose voice it is: Apache-2.0',
        license_category: 'commercial',
        evidence_url: 'https://www.apache.org/licenses/LICENSE-2.0',
      },
    ],
  },
  supertonic: {
    ...UNREVIEWED,
    license: 'OpenRAIL-M',
    ...CONDITIONAL,
    credit: 'Supertone',
    evidence_url: `${HUB}/Supertone/supertonic-3/blob/main/LICENSE`,
    notes: 'Its licence lists what the model may not be used for.',
  },
  pocket: {
    ...UNREVIEWED,
    license: 'CC-BY-4.0',
    ...CONDITIONAL,
    credit: 'Kyutai',
    evidence_url: `${HUB}/kyutai/pocket-tts`,
    notes: 'Name its makers when you pass the model on. Its page lists what it may not be used for.',
  },
  nllb: {
    ...UNREVIEWED,
    ...PRIVATE,
    license: 'CC-BY-NC-4.0',
    credit: 'Meta AI',
    evidence_url: 'https://creativecommons.org/licenses/by-nc/4.0/legalcode',
  },
  unread: {
    ...UNREVIEWED,
    license: 'Not read yet',
    license_category: 'unknown',
    credit: 'Its makers',
  },
} satisfies Record<string, Licence>;

/**
 * A string is hashed as UTF-8, bytes as they are. The result is 64 lowercase hex digits without a
 * prefix, the form in which file digests are listed and compared.
 */
export const sha256Of = (text: string | Uint8Array) => createHash('sha256').update(text).digest('hex');

/**
 * A string is hashed without JSON quotes: `abc` goes in as three bytes, not five. Anything else
 * goes through `JSON.stringify`, which keeps the order of keys, so `{a: 1, b: 2}` and `{b: 2, a:
 * 1}` differ, while a field set to `undefined` leaves no trace. A bare `undefined` has no JSON
 * text and makes the hash throw.
 */
export const digestOf = (value: unknown) =>
  `sha256:${sha256Of(typeof value === 'string' ? value : JSON.stringify(value))}`;
