import * as v from 'valibot';
import { readKept, readSound, soundValues } from '#shared/utils/stored.ts';
import { keptDocument } from '../storage/kept-document.ts';
import { readDraft, writeDraft } from '../storage/local-store.ts';
import { readStored } from '../storage/stored-text.ts';
import { blankLongformDraft, restoreLongformDraft, type LongformDraft, type ProjectMode } from './draft.ts';

const kept = {
  stories: keptDocument<LongformDraft>('stories'),
  audiobook: keptDocument<LongformDraft>('audiobook'),
};

/** By their modes, whatever they are. */
const documents = soundValues(v.unknown());

/** `current` is asked a moment later, when it is written. */
export const keepDraft = (mode: ProjectMode, current: () => LongformDraft): void => kept[mode].save(current);

/** The document as it was left. One that can't be read is put aside, since the new one takes its place. */
export function loadDraft(mode: ProjectMode): LongformDraft {
  const stored = kept[mode].read() ?? readKept(documents, readStored('ondrelle.longform.v1'))[mode];
  const draft = restoreLongformDraft(stored);
  if (!draft && stored !== undefined)
    writeDraft('unreadable-longform', { ...readSound(documents, readDraft('unreadable-longform')), [mode]: stored });
  return draft ?? blankLongformDraft();
}

/** Calls back with the document when another window has changed it, or cleared it away. */
export function followDraft(mode: ProjectMode, show: (draft: LongformDraft) => void): void {
  kept[mode].follow((stored) => {
    const draft = stored === undefined ? blankLongformDraft() : restoreLongformDraft(stored);
    if (draft) show(draft);
  });
}
