/*
 * Joins the fields of all homes into one flat object, and splits a patch between those homes and
 * this store. The keys that a home's `read` returns decide what belongs to it: `handOn` sends it
 * those, and `ownFields` keeps what no home has.
 */
import type { ProjectMode } from '#page/lib/longform/draft.ts';
import { choices } from './homes/choices.ts';
import { design } from './homes/design.ts';
import { dictation } from './homes/dictation.ts';
import { dub } from './homes/dub.ts';
import { glossary } from './homes/glossary.ts';
import type { Home } from './homes/home.ts';
import { longform } from './homes/longform.ts';
import { take } from './homes/take.ts';
import { updates } from './homes/updates.ts';
import { view } from './homes/view.ts';

/** All fields whose home is another part of the page: this store only reads them there, and hands changes on. */
export const readKeptElsewhere = (mode: ProjectMode) => ({
  ...choices.read(mode),
  ...take.read(mode),
  ...design.read(mode),
  ...dub.read(mode),
  ...longform.read(mode),
  ...view.read(mode),
  ...dictation.read(mode),
  ...glossary.read(mode),
  ...updates.read(mode),
});
export type KeptElsewhere = ReturnType<typeof readKeptElsewhere>;

/**
 * Has to name the same homes as `readKeptElsewhere`: one that is only read there would get no
 * changes and tell of none. Field names must differ between homes, as a shared one would be
 * written to both but read from the later.
 */
const HOMES: readonly Home<object>[] = [choices, take, design, dub, longform, view, dictation, glossary, updates];

const withFields = (patch: object, wanted: (field: string) => boolean): object =>
  Object.fromEntries(Object.entries(patch).filter(([field]) => wanted(field)));

/** Hands each field on to its home. */
export function handOn(patch: object, mode: ProjectMode): void {
  for (const home of HOMES) {
    const known = home.read(mode);
    // Goes by the key, not the value, so a field that is null now, such as `activeVoiceId`, still
    // finds its home.
    const fields = withFields(patch, (field) => Object.hasOwn(known, field));
    if (Object.keys(fields).length > 0) home.write(fields, mode);
  }
}

/** The rest, which lives in this store. */
export function ownFields<State extends object>(patch: Partial<State>): Partial<State> {
  // Only the names matter here; the values read for this mode are dropped.
  const elsewhere = readKeptElsewhere('stories');
  return withFields(patch, (field) => !Object.hasOwn(elsewhere, field));
}

export function followKeptElsewhere(tell: () => void): void {
  for (const home of HOMES) home.follow(tell);
}
