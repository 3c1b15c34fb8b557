import * as v from 'valibot';
import { readSound, soundEntries, soundValues } from '#shared/utils/stored.ts';
import { longformProject } from './documents.ts';

const fields = soundValues(v.unknown());
const projects = soundEntries(longformProject);

/** Brings a state that an older version has saved up to date. It never fails, whatever was stored. */
export function migrateAppStore(saved: unknown, version: number): Record<string, unknown> {
  const state = readSound(fields, saved);
  if (version < 4 && !Object.hasOwn(state, 'timingStrategy')) state['timingStrategy'] = 'concise';
  if (version < 5) {
    state['storyProjects'] = readSound(projects, state['storyProjects']);
    state['projectMode'] = 'stories';
  }
  if (version < 7) state['uiScaleConfigured'] = true;
  return state;
}
