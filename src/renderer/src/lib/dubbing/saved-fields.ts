import type { StoreApi } from 'zustand/vanilla';
import { sameJson } from '#shared/utils/same-json.ts';
import { type DubSession, type KeptSession, WORK_FIELDS } from './session-fields.ts';

type WorkField = (typeof WORK_FIELDS)[number];

/** What a saved dub's state calls the fields of the session that have another name there. */
const NAMES = {
  jobId: 'dubJobId',
  filename: 'dubFilename',
  segments: 'dubSegments',
  target: 'dubLang',
  multiTargets: 'multiLangs',
  quality: 'translateQuality',
  dialect: 'dubDialect',
  guidance: 'cfg',
  instruct: 'dubInstruct',
  numSpeakers: 'dubNumSpeakers',
  fingerprintsByLang: 'segHashesByLang',
  sourceLang: 'dubSourceLangCode',
  tracks: 'dubTracks',
  phase: 'dubStep',
} as const satisfies { [Field in WorkField]?: string };
type Names = typeof NAMES;

export type SavedFields = {
  [Field in WorkField as Field extends keyof Names ? Names[Field] : Field]: KeptSession[Field];
};

/** Each field of the work with its name there. */
export const STATE_FIELDS = WORK_FIELDS.map(
  (field) => [field, (NAMES as Partial<Record<WorkField, string>>)[field] ?? field] as const,
);

/** Whoever only looks at the lines changes nothing that there is to save, whatever step or language it takes. */
const OF_THE_VIEW: readonly WorkField[] = ['phase', 'target', 'multiTargets'];
const CONTENT = WORK_FIELDS.filter((field) => !OF_THE_VIEW.includes(field));

/** Of the languages, one shows at a time. */
const hasSameLanguages = (one: DubSession, other: DubSession) => {
  const [mine, theirs] = [one, other].map(({ target, multiTargets }) =>
    [...new Set([target, ...multiTargets.map(({ lang }) => lang)])].toSorted().join(),
  );
  return mine === theirs;
};

export const holdsSame = (one: DubSession, other: DubSession): boolean =>
  CONTENT.every((field) => one[field] === other[field]) && hasSameLanguages(one, other);

/** The same for sessions that have no part in common, such as one that was just read. */
export const saysSame = (one: DubSession, other: DubSession): boolean =>
  CONTENT.every((field) => sameJson(one[field], other[field])) && hasSameLanguages(one, other);

/** Whoever changes a saved dub, it is no longer as its project has it. */
export function noteUnsavedChanges(store: Pick<StoreApi<DubSession>, 'setState' | 'subscribe'>): void {
  store.subscribe((session, before) => {
    const isOther = session.project !== before.project;
    if (session.isSaved !== false && !isOther && !holdsSame(session, before)) store.setState({ isSaved: false });
  });
}
