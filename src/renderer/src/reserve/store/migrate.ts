import { fieldsOf, isRecord } from '#shared/utils/parse-record.ts';
import {
  newProjectId,
  normalizeLongformOverrides,
  projectModeOf,
  SLICE_DEFAULTS,
} from '#page/lib/longform/documents.ts';

type Fields = Record<string, unknown>;

const words = (value: unknown, otherwise: string | null) =>
  typeof value === 'string' && value.trim() ? value : otherwise;
const list = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

const soundProject = (project: Fields): Fields => ({
  ...project,
  id: words(project['id'], null) ?? newProjectId(),
  name: words(project['name'], 'Untitled'),
  mode: projectModeOf(project['mode']),
  cast: list(project['cast']),
  tracks: list(project['tracks']),
  script: typeof project['script'] === 'string' ? project['script'] : '',
  meta: fieldsOf(project['meta']),
  lexicon: fieldsOf(project['lexicon']),
  coverRef: isRecord(project['coverRef']) ? project['coverRef'] : null,
  outputFormat: project['outputFormat'] === 'mp3' ? 'mp3' : 'm4b',
  loudness: project['loudness'] === 'acx' || project['loudness'] === 'podcast' ? project['loudness'] : 'off',
  defaultVoice: typeof project['defaultVoice'] === 'string' ? project['defaultVoice'] : null,
  language: typeof project['language'] === 'string' ? project['language'] : SLICE_DEFAULTS.language,
  overrides: normalizeLongformOverrides(project['overrides']),
  voiceCast: fieldsOf(project['voiceCast']),
  updatedAt: Number.isFinite(project['updatedAt']) ? project['updatedAt'] : 0,
});

/** Brings a state that an older version has saved up to date. It never fails, whatever was stored. */
export function migrateAppStore(saved: unknown, version: number): Fields {
  const state = { ...fieldsOf(saved) };
  if (version < 4 && !Object.hasOwn(state, 'timingStrategy')) state['timingStrategy'] = 'concise';
  if (version < 5) {
    state['storyProjects'] = list(state['storyProjects']).filter(isRecord).map(soundProject);
    state['projectMode'] = 'stories';
  }
  if (version < 7) state['uiScaleConfigured'] = true;
  return state;
}
