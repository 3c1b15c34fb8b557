import { dubSession } from './dub-session.ts';
import { initial, type DubSession } from './session-fields.ts';

/** How somebody likes to dub, whatever the film. */
const PREFERENCES = [
  'target',
  'multiTargets',
  'quality',
  'agentCli',
  'autoGlossary',
  'reflectPass',
  'condenseSuggest',
  'dialect',
  'translationInstructions',
  'timingStrategy',
  'voiceMatch',
  'sourceLanguage',
  'numSpeakers',
  'fitOptions',
  'steps',
  'guidance',
  'speed',
  'instruct',
] as const satisfies (keyof DubSession)[];

/** Ends the session for another one, to which the preferences and the fields named in `kept` go over. */
export function beginSession(fields: Partial<DubSession> = {}, kept: readonly (keyof DubSession)[] = []): void {
  const old = dubSession.getState();
  const taken = [...PREFERENCES, ...kept].filter((field) => old[field] !== undefined);
  const carried: Partial<DubSession> = Object.fromEntries(taken.map((field) => [field, old[field]]));
  dubSession.setState({ ...initial, ...carried, ...fields }, true);
}
