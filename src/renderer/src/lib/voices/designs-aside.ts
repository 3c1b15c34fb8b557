import * as v from 'valibot';
import { useStore } from 'zustand';
import { sameJson } from '#shared/utils/same-json.ts';
import { readSound, soundEntries, usually } from '#shared/utils/stored.ts';
import { draftStore } from '../storage/draft-store.ts';
import { writeDraft } from '../storage/local-store.ts';
import { designDraft, type DesignDraft } from './design-draft.ts';

const aside = v.object({
  draft: designDraft,
  language: usually(v.string(), 'Auto'),
  /** Its script gave way as well. */
  withScript: usually(v.boolean(), false),
});
type DesignAside = v.InferOutput<typeof aside>;

const designsAside = v.object({
  designs: v.pipe(soundEntries(aside), v.readonly()),
  /** What was put in a design's place and is kept elsewhere, such as an earlier take: untouched it needn't be here. */
  known: usually(v.nullable(designDraft), null),
});
type DesignsAside = v.InferOutput<typeof designsAside>;

const MOST = 10;

/** The voices that were being designed when another took their place, the last one last. */
const store = draftStore<DesignsAside>('designs-aside', (stored) => readSound(designsAside, stored));

export const useDesignAside = (): DesignAside | undefined => useStore(store, ({ designs }) => designs.at(-1));

function keep(all: DesignsAside): void {
  store.setState(all, true);
  writeDraft('designs-aside', all);
}

/** Whether something of it is nowhere else. */
const isUnsaved = ({ text, description, picks, profileId }: DesignDraft, next: DesignDraft) =>
  (profileId === null && (description.trim() !== '' || Object.keys(picks).length > 0)) ||
  (text.trim() !== '' && text !== next.text);

export function setDesignAside(design: Omit<DesignAside, 'withScript'>, next: DesignDraft, isKnown: boolean): void {
  const { designs, known } = store.getState();
  const { draft } = design;
  // A script that stays is no part of what goes, nor of what came.
  const keepsScript = draft.text === next.text;
  const gone = known && keepsScript ? { ...draft, text: known.text } : draft;
  const isLost = isUnsaved(draft, next) && !sameJson(gone, known);
  keep({
    designs: isLost ? [...designs, { ...design, withScript: draft.text !== next.text }].slice(-MOST) : designs,
    known: isKnown ? { ...next, text: keepsScript ? '' : next.text } : null,
  });
}

/** Takes the last one away, to go on with it or because nobody wants it. */
export function dropDesignAside(): DesignAside | undefined {
  const { designs, known } = store.getState();
  keep({ designs: designs.slice(0, -1), known });
  return designs.at(-1);
}
