import type { StoreApi } from 'zustand/vanilla';
import { sameJson } from '#shared/utils/same-json.ts';
import type { SavedDub } from '#shared/wire/projects.ts';
import type { DubSession } from './dub-session.ts';

/** What a saved dub's state calls the fields of the session. */
export const STATE_FIELDS = {
  dubJobId: 'jobId',
  dubFilename: 'filename',
  dubSegments: 'segments',
  dubLang: 'target',
  multiLangs: 'multiTargets',
  translateQuality: 'quality',
  autoGlossary: 'autoGlossary',
  reflectPass: 'reflectPass',
  condenseSuggest: 'condenseSuggest',
  dubDialect: 'dialect',
  translationInstructions: 'translationInstructions',
  exportOptions: 'exportOptions',
  fitOptions: 'fitOptions',
  steps: 'steps',
  cfg: 'guidance',
  speed: 'speed',
  dubInstruct: 'instruct',
  sourceLanguage: 'sourceLanguage',
  dubNumSpeakers: 'numSpeakers',
  timingStrategy: 'timingStrategy',
  voiceMatch: 'voiceMatch',
  generatedTiming: 'generatedTiming',
  segHashesByLang: 'fingerprintsByLang',
  dubSourceLangCode: 'sourceLang',
  dubTracks: 'tracks',
  dubStep: 'phase',
  inputType: 'inputType',
} as const satisfies Record<keyof SavedDub, keyof DubSession> & Record<string, keyof DubSession>;

export type SavedFields = { [Key in keyof typeof STATE_FIELDS]: DubSession[(typeof STATE_FIELDS)[Key]] };

/** All but the phase: no step that only looks at the lines changes what there is to save. */
const WORK = Object.values(STATE_FIELDS).filter((field) => field !== 'phase');

export const holdsSame = (one: DubSession, other: DubSession): boolean =>
  WORK.every((field) => one[field] === other[field]);

/** The same for sessions that have no part in common, such as one that was just read. */
export const saysSame = (one: DubSession, other: DubSession): boolean =>
  WORK.every((field) => sameJson(one[field], other[field]));

/** Whoever changes a saved dub, it is no longer as its project has it. */
export function noteUnsavedChanges(store: Pick<StoreApi<DubSession>, 'setState' | 'subscribe'>): void {
  store.subscribe((session, before) => {
    const isOther = session.project !== before.project;
    if (session.isSaved !== false && !isOther && !holdsSame(session, before)) store.setState({ isSaved: false });
  });
}
