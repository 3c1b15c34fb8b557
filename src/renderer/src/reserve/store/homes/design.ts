/*
 * Shows the attributes and the seed of the voice design draft as fields of this store and puts
 * changes to them back into the draft.
 */
import { editVoice, pickDetail, type DesignDraft } from '#page/lib/voices/design-draft.ts';
import { changeDesignDraft, designDraftStore, readDesignDraft } from '#page/lib/voices/design-draft-store.ts';
import type { VoiceCategory } from '#shared/utils/voice-attributes.ts';
import type { Home } from './home.ts';

const read = () => ({ vdStates: readDesignDraft().attrs, designSeed: readDesignDraft().seed });

/**
 * Picks only the details that differ, each on the draft that the pick before it returned; when
 * none differ, the same draft object comes back.
 */
const withDetails = (draft: DesignDraft, details: DesignDraft['attrs']): DesignDraft =>
  Object.entries(details)
    .filter(([category, value]) => draft.attrs[category as VoiceCategory] !== value)
    .reduce((next, [category, value]) => pickDetail(next, category as VoiceCategory, value).draft, draft);

/** The voice that is being designed. */
export const design: Home<ReturnType<typeof read>> = {
  read,
  write({ vdStates, designSeed }) {
    if (vdStates) changeDesignDraft((draft) => withDetails(draft, vdStates));
    if (designSeed !== undefined) changeDesignDraft((draft) => editVoice(draft, { seed: designSeed }));
  },
  follow: (tell) => void designDraftStore.subscribe(tell),
};
