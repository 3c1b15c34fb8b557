import { hashKey } from '@tanstack/react-query';
import { queryClient } from '#page/lib/api/query-client.ts';
import { dictationPrefsQuery } from '#page/lib/dictation/dictation-selection.ts';
import type { DictationPrefs } from '#shared/wire/dictation.ts';
import { fromNames, underNames, type Home } from './home.ts';

/** The backend's own defaults, until it has answered. */
const DEFAULTS: DictationPrefs = { enabled: true, mode: 'toggle', model_id: 'sherpa-whisper-tiny' };

const NAMES = { dictationEnabled: 'enabled', dictationMode: 'mode', dictationModelId: 'model_id' } as const;

const { queryKey } = dictationPrefsQuery;
const answer = (): DictationPrefs => queryClient.getQueryData(queryKey) ?? DEFAULTS;

const read = () => underNames(answer(), NAMES);

/** How dictation is set, as the backend has said last. */
export const dictation: Home<ReturnType<typeof read>> = {
  read,
  write: (patch) =>
    void queryClient.setQueryData(queryKey, { ...answer(), ...fromNames<DictationPrefs>(patch, NAMES) }),
  follow: (tell) =>
    void queryClient.getQueryCache().subscribe(({ type, query }) => {
      if (type === 'updated' && query.queryHash === hashKey(queryKey)) tell();
    }),
};
