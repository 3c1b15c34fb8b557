import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { dubSession } from '#page/lib/dubbing/dub-session.ts';
import type { GlossaryTerm } from '#shared/wire/dubbing.ts';
import { followQuery } from './follow-query.ts';
import type { Home } from './home.ts';

const NO_TERMS: readonly GlossaryTerm[] = [];

const keyOfOpenDub = () => queryKeys.glossary(dubSession.getState().jobId ?? '');

const read = () => ({ glossaryTerms: queryClient.getQueryData<readonly GlossaryTerm[]>(keyOfOpenDub()) ?? NO_TERMS });

/** The words that every translation of the open dub has to use, as the backend has said last. */
export const glossary: Home<ReturnType<typeof read>> = {
  read,
  write: ({ glossaryTerms }) => void queryClient.setQueryData(keyOfOpenDub(), glossaryTerms),
  follow: (tell) => followQuery(keyOfOpenDub, tell),
};
