/*
 * Lends the fields of the open draft to the store under the store's own names, and carries changes
 * back into the longform session. Two name tables serve both directions: `underNames` reads
 * through them, and `fromNames` picks out of a patch what each one knows. Followers hear of
 * changes to the session and of new answers to the projects query.
 */
import { queryClient } from '#page/lib/api/query-client.ts';
import type { LongformDraft } from '#page/lib/longform/draft.ts';
import { editLongform, longformSession, updateDraft } from '#page/lib/longform/longform-session.ts';
import { type LongformProject, longformProjectsQuery } from '#page/lib/longform/project-library.ts';
import { followQuery } from './follow-query.ts';
import { fromNames, underNames, type Home } from './home.ts';

const DOCUMENT = {
  storyTracks: 'lines',
  cast: 'cast',
  script: 'script',
  meta: 'metadata',
  lexicon: 'lexicon',
  coverRef: 'cover',
  outputFormat: 'format',
  loudness: 'loudness',
  defaultVoice: 'voice',
  language: 'language',
  overrides: 'overrides',
  voiceCast: 'voiceCast',
} as const;

const OUTPUT = {
  currentProjectId: 'projectId',
  lastOutput: 'output',
  lastOutputScript: 'outputScript',
  lastOutputChapters: 'outputChapters',
} as const;

/**
 * One shared array, so that reads without a cached answer give the same reference each time.
 */
const NO_PROJECTS: readonly LongformProject[] = [];

const fieldsOf = (draft: LongformDraft) => ({
  ...underNames(draft, DOCUMENT),
  ...underNames(draft, OUTPUT),
  /** Read only: the library changes one after the other. */
  storyProjects: queryClient.getQueryData(longformProjectsQuery.queryKey) ?? NO_PROJECTS,
});

/** The story or audiobook that is open, and those put aside. */
export const longform: Home<ReturnType<typeof fieldsOf>> = {
  read: (mode) => fieldsOf(longformSession.getState().drafts[mode]),
  // A patch of `cast` and `lastOutput` makes two calls: `updateDraft` gets `output`, then
  // `editLongform` gets `cast`. `storyProjects` is in neither table and goes no further.
  write(patch, mode) {
    // While a render runs, only the output of the document changes.
    const output = fromNames<LongformDraft>(patch, OUTPUT);
    if (Object.keys(output).length > 0) updateDraft(mode, output);
    const document = fromNames<LongformDraft>(patch, DOCUMENT);
    if (Object.keys(document).length > 0) editLongform(mode, document);
  },
  follow(tell) {
    longformSession.subscribe(tell);
    followQuery(() => longformProjectsQuery.queryKey, tell);
    // Reading only looks into the cache; this fills it, and the subscription made just before
    // tells of the answer.
    void queryClient.prefetchQuery(longformProjectsQuery);
  },
};
