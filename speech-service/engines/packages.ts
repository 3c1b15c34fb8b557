/*
 * Gathers what the hub offers into one list, built once when the module loads: the models, the
 * extra packages for engines and the small weights in their sizes. Lookups by id go through that
 * list.
 */
import { AUDIOCPP_ENGINE, GGUF_ENGINE } from '#shared/utils/models-and-engines.ts';
import type { Parcel } from '../hub/content.ts';
import { MODELS, parcelOf } from '../models/catalogue.ts';
import { QUANTS } from './quants.ts';

/** What some engines need besides a model. */
export const packageOf = (engine: string) => `engines/${engine}`;
export const AUDIOCPP_RUNTIME = packageOf(AUDIOCPP_ENGINE);

const PACKAGES: readonly Parcel[] = [
  { id: packageOf('pockettts'), megabytes: 9 },
  { id: packageOf('argos'), megabytes: 7 },
  { id: AUDIOCPP_RUNTIME, megabytes: 15 },
];

const WEIGHTS: readonly Parcel[] = QUANTS.map(({ id, tag, megabytes }) => ({
  id,
  megabytes,
  about: { name: `${GGUF_ENGINE} ${tag}`, architecture: 'kestrane' },
}));

/** Whatever the hub of this service has. */
export const PARCELS: readonly Parcel[] = [...MODELS.map(parcelOf), ...PACKAGES, ...WEIGHTS];

/**
 * The first match wins, so an id used twice would hide the later parcel: models come before
 * packages, and packages before weights.
 */
export const findParcel = (id: string): Parcel | undefined => PARCELS.find((parcel) => parcel.id === id);

/**
 * For ids that must exist: it throws a plain Error, not a Refusal with a status.
 */
export function requireParcel(id: string): Parcel {
  const parcel = findParcel(id);
  if (!parcel) throw new Error(`The hub has no "${id}"`);
  return parcel;
}
