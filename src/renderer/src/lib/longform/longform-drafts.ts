import * as v from 'valibot';
import { readKept, readSound, soundValues, usually } from '#shared/utils/stored.ts';
import { keptDocument } from '../storage/kept-document.ts';
import { readDraft, writeDraft } from '../storage/local-store.ts';
import { readStored } from '../storage/stored-text.ts';
import { blankLongformDraft, restoreLongformDraft, type LongformDraft, type ProjectMode } from './draft.ts';

/** A document with its own number, by which every window knows whether another one has taken its place. */
export interface OpenDocument {
  draft: LongformDraft;
  number: number;
}

/** Earlier versions kept no number. */
const numbered = v.object({ number: usually(v.number(), 0) });
type KeptDraft = LongformDraft & v.InferOutput<typeof numbered>;

const kept = {
  stories: keptDocument<KeptDraft>('stories'),
  audiobook: keptDocument<KeptDraft>('audiobook'),
};

/** By their modes, whatever they are. */
const documents = soundValues(v.unknown());

/** `current` is asked a moment later, when it is written. */
export const keepDocument = (mode: ProjectMode, current: () => OpenDocument): void =>
  kept[mode].save(() => {
    const { draft, number } = current();
    return { ...draft, number };
  });

/** The document as it was left. One that can't be read is put aside, since the new one takes its place. */
export function loadDocument(mode: ProjectMode): OpenDocument {
  const stored = kept[mode].read() ?? readKept(documents, readStored('ondrelle.longform.v1'))[mode];
  const draft = restoreLongformDraft(stored);
  if (!draft && stored !== undefined)
    writeDraft('unreadable-longform', { ...readSound(documents, readDraft('unreadable-longform')), [mode]: stored });
  return { draft: draft ?? blankLongformDraft(), ...readSound(numbered, stored) };
}

/** Calls back with the document when another window has changed it, or cleared it away. */
export function followDocument(mode: ProjectMode, show: (document: OpenDocument) => void): void {
  kept[mode].follow((stored) => {
    const draft = stored === undefined ? blankLongformDraft() : restoreLongformDraft(stored);
    if (draft) show({ draft, ...readSound(numbered, stored) });
  });
}
