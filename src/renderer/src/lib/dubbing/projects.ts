import * as v from 'valibot';
import { anyRecord, ifSound, readSound, soundEntries, soundValues } from '#shared/utils/stored.ts';
import { asText } from '#shared/wire/fields.ts';
import type { DubProject } from '#shared/wire/projects.ts';
import { translationTargetCode } from '../languages/language-codes.ts';
import { dubLocked } from './dub-lock.ts';
import { dubSession, patch } from './dub-session.ts';
import { type DubSession } from './session-fields.ts';
import { type DubExportOptions, ORIGINAL } from './export-preferences.ts';
import { clearDubEditHistory } from './edit-history.ts';
import { unlessEmpty, withFields } from './line-fields.ts';
import { holdsSame, type SavedFields, STATE_FIELDS } from './saved-fields.ts';
import { restoreDubDraft } from './restore-draft.ts';
import { sentLines } from './sent-lines.ts';

type State = Record<string, unknown>;

/** The choices for exports once more, by the names that older versions read. */
function flatExportOptions(
  { preserveBg, track, burn, dual, karaoke, excluded = [] }: DubExportOptions,
  tracks: string[],
) {
  const exportTracks = Object.fromEntries(
    [ORIGINAL, ...tracks, ...excluded].map((name) => [name, !excluded.includes(name)]),
  );
  return { preserveBg, defaultTrack: track, burnSubs: burn, dualSubs: dual, karaokeSubs: karaoke, exportTracks };
}

const choices = v.object({
  exportOptions: soundValues(v.unknown()),
  exportTracks: ifSound(anyRecord),
});

function exportOptionsOf(state: State) {
  const { exportOptions, exportTracks } = readSound(choices, state);
  return {
    ...exportOptions,
    preserveBg: state['preserveBg'],
    track: state['defaultTrack'],
    burn: state['burnSubs'],
    dual: state['dualSubs'],
    karaoke: state['karaokeSubs'],
    excluded: exportTracks && Object.keys(exportTracks).filter((name) => exportTracks[name] === false),
  };
}

/** Older projects have numbers for ids, or none. */
const lines = soundEntries(v.looseObject({ id: ifSound(asText) }));

const lastEnd = (lines: readonly { end: number }[]) => lines.reduce((latest, { end }) => Math.max(latest, end), 0);

/** What is sent to save the session. Fields that others have put into the project go back with it. */
export function projectPayload(session: DubSession, name: string) {
  const { project, exportOptions, tracks, target } = session;
  const kept = { ...session, segments: sentLines(session) };
  const own = Object.fromEntries(STATE_FIELDS.map(([field, name]) => [name, kept[field]])) as SavedFields;
  return {
    name: name.trim(),
    video_path: project?.video_path || session.filename,
    audio_path: project?.audio_path ?? null,
    duration: session.duration || (project?.duration ?? lastEnd(session.segments)),
    state: withFields<State & SavedFields>(
      { ...project?.state, ...own },
      {
        ...(unlessEmpty(exportOptions) && flatExportOptions(exportOptions, tracks)),
        dubLangCode: translationTargetCode(target) ?? 'auto',
      },
    ),
  };
}

/** The project without what the session holds itself: each save writes that anew. */
function linkTo(project: DubProject): DubProject {
  const own = new Set<string>(STATE_FIELDS.map(([, name]) => name));
  return {
    ...project,
    state: Object.fromEntries(Object.entries(project.state ?? {}).filter(([key]) => !own.has(key))),
  };
}

export function projectSession(project: DubProject): DubSession {
  const { state = {} } = project;
  const draft = {
    ...Object.fromEntries(STATE_FIELDS.map(([field, name]) => [field, state[name]])),
    filename: state['dubFilename'] || project.video_path,
    duration: project.duration,
    segments: readSound(lines, state['dubSegments']).map((line, index) => ({ ...line, id: line.id ?? `${index}` })),
    exportOptions: exportOptionsOf(state),
  };
  return { ...restoreDubDraft(draft), project: linkTo(project), isSaved: true, taskId: null, recovery: null };
}

/** Puts a saved dub in the place of the one that is open. False while that is at work or was cut off. */
export function openDubProject(project: DubProject): boolean {
  if (dubLocked()) return false;
  clearDubEditHistory();
  dubSession.setState(projectSession(project), true);
  return true;
}

/** Later saves of the session go to this project, unless another dub has taken its place since `snapshot`. */
export function attachDubProject(snapshot: DubSession, project: DubProject): void {
  const session = dubSession.getState();
  if (session.jobId === snapshot.jobId && session.project === snapshot.project)
    patch({ project: linkTo(project), isSaved: holdsSame(session, snapshot) });
}

/** The link goes by the project's new name; what was saved is as it was. */
export function renameLinkedProject(id: string, renamed: Pick<DubProject, 'name' | 'updated_at'>): void {
  const { project } = dubSession.getState();
  if (project?.id === id) patch({ project: { ...project, ...renamed } });
}

/** For a project that is gone. */
export function detachDubProject(id: string): void {
  if (dubSession.getState().project?.id === id) patch({ project: undefined, isSaved: false });
}
