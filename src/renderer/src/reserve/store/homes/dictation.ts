import * as v from 'valibot';
import { queryClient } from '#page/lib/api/query-client.ts';
import { dictationPrefsQuery } from '#page/lib/dictation/dictation-selection.ts';
import { readAs, sparse } from '#shared/utils/stored.ts';
import type { DictationPrefs } from '#shared/wire/dictation.ts';
import { followQuery } from './follow-query.ts';
import { fromNames, underNames, type Home } from './home.ts';

const NAMES = { dictationEnabled: 'enabled', dictationMode: 'mode', dictationModelId: 'model_id' } as const;

const prefs = sparse({
  enabled: v.boolean(),
  mode: v.picklist(['toggle', 'hold']),
  model_id: v.pipe(v.string(), v.nonEmpty()),
});

/** An answer laid over what is known: whatever is odd in it changes nothing. */
export const _dictationFromPrefs = (known: DictationPrefs, answer: unknown): DictationPrefs => ({
  ...known,
  ...readAs(prefs, answer),
});

/** The backend's own defaults, until it has answered. */
let known: DictationPrefs = { enabled: true, mode: 'toggle', model_id: 'sherpa-whisper-tiny' };

const { queryKey } = dictationPrefsQuery;
const current = () => (known = _dictationFromPrefs(known, queryClient.getQueryData(queryKey)));

const read = () => underNames(current(), NAMES);

/** How dictation is set, as the backend has said last. */
export const dictation: Home<ReturnType<typeof read>> = {
  read,
  write: (patch) =>
    void queryClient.setQueryData(queryKey, { ...current(), ...fromNames<DictationPrefs>(patch, NAMES) }),
  follow: (tell) => followQuery(() => queryKey, tell),
};
