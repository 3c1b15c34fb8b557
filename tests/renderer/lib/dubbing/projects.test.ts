/*
 * Follows a dub into a saved project and back. projectPayload turns the session into what is
 * saved, projectSession reads it again, and openDubProject, attachDubProject and detachDubProject
 * apply the result to the live session. Much of it turns on isSaved, which has to tell real
 * changes from a mere change of view, and on not mixing up two dubs or losing fields that somebody
 * else has stored.
 */
import { expect, test } from 'vitest';
import { dubSession, patch } from '#page/lib/dubbing/dub-session.ts';
import { initial, type DubSession } from '#page/lib/dubbing/session-fields.ts';
import { editHistory } from '#page/lib/dubbing/edit-history.ts';
import {
  attachDubProject,
  detachDubProject,
  openDubProject,
  projectPayload,
  projectSession,
} from '#page/lib/dubbing/projects.ts';
import { setDubMultiTargets, switchEditingLanguage } from '#page/lib/dubbing/session-settings.ts';
import { holdsWork } from '#page/lib/projects/open-project.ts';
import { dubLine, linesIn, openDub, typeLine } from '#tests/support/page/dubbing.ts';
import type { DubProject } from '#shared/wire/projects.ts';

/**
 * A field that is written but not read, or the other way round, makes the comparison after
 * reopening fail. The line's 'extra' stands for a property that the page doesn't know and still
 * has to carry along.
 */
const session: DubSession = {
  ...initial,
  jobId: 'job',
  filename: 'film.mp4',
  duration: 90,
  phase: 'done',
  segments: linesIn([dubLine('1', 'Hola', { end: 7, translations: { es: 'Hola' }, extra: 1 })]),
  sourceLang: 'en',
  sourceLanguage: 'en',
  multiTargets: [{ lang: 'French', code: 'fr' }],
  quality: 'cinematic',
  dialect: 'es-MX',
  translationInstructions: 'Keep the jokes',
  timingStrategy: 'smart_fit',
  fitOptions: { gap_guard_s: 1 },
  numSpeakers: 2,
  steps: 20,
  guidance: 3,
  speed: 1.5,
  instruct: 'softly',
  generatedTiming: 'concise',
  timingByLang: { es: 'concise' },
  tracks: ['es'],
  fingerprintsByLang: { es: { 1: 'a' } },
  exportOptions: { format: 'mp4', track: 'es', excluded: ['original'], preserveBg: false, burn: true },
};
const saved = (of: DubSession): DubProject => ({ ...projectPayload(of, ' Film '), id: 'p1' });

test('a dub is the same after it was saved and opened again', () => {
  const { project, ...opened } = projectSession(saved(session));
  expect(opened).toEqual({ ...session, isSaved: true });
  expect(project).toMatchObject({ id: 'p1', name: 'Film', video_path: 'film.mp4', audio_path: null, duration: 90 });
  // The lines live in the session; a second copy in the kept project state could grow stale.
  expect(project!.state).not.toHaveProperty('dubSegments');
});

test('saving again keeps what others have put into the project, and nothing that was cleared since', () => {
  const project = saved(session);
  const state: Record<string, unknown> = { ...project.state, reviewedBy: 'Mara' };
  const opened = projectSession({ ...project, audio_path: 'stem.wav', state });
  const again = projectPayload({ ...opened, dialect: undefined, filename: 'other' }, 'Film');
  // Both paths come from the project that was opened, so a changed filename doesn't touch the
  // video path.
  expect(again).toMatchObject({ audio_path: 'stem.wav', video_path: 'film.mp4' });
  // The cleared dialect must not come back from the old state, whereas 'reviewedBy', which the
  // session doesn't know, has to stay.
  const { dubDialect: _cleared, ...left } = state;
  expect(again.state).toEqual({ ...left, dubFilename: 'other' });
  expect(again.state['exportTracks']).toEqual({ original: false, es: true });
});

// Each state is laid over a complete saved one. Work that was going on isn't taken up again: there
// is neither a recovery nor a task. Ids are numbered after the null entry has been dropped, so the
// first real line gets '0', and a numeric 7 becomes '7'. In the old list of tracks, false means
// excluded.
test.for<[string, object, object]>([
  ['without lines', { dubStep: 'done', dubSegments: undefined }, { segments: [], jobId: 'job' }],
  ['while it was at work', { dubStep: 'generating' }, { phase: 'editing', recovery: null, taskId: null }],
  [
    'with lines that have no ids',
    { dubSegments: [null, { ...dubLine('', 'a'), id: undefined }, { ...dubLine('', 'b'), id: 7 }] },
    { segments: [{ id: '0' }, { id: '7' }] },
  ],
  [
    'by a version that had its choices for exports in one list',
    { exportTracks: { fr: false }, exportOptions: { burn: true }, burnSubs: undefined },
    { exportOptions: { excluded: ['fr'], track: 'es' } },
  ],
])('a project that was saved %s can be opened', ([, state, expected]) => {
  const project = saved(session);
  expect(projectSession({ ...project, state: { ...project.state, ...state } })).toMatchObject(expected);
});

test('what was typed while the first save was out doesn’t part the dub from its project; another dub does', () => {
  openDub([dubLine('1', 'a')]);
  // The session as it was when the save began; attaching compares it with the present one.
  const before = dubSession.getState();
  typeLine('1', 'b');
  attachDubProject(before, saved(before));
  // It is still the same dub, so it gets its project, but the saved copy lacks the typed 'b'.
  expect(dubSession.getState()).toMatchObject({ project: { id: 'p1' }, isSaved: false });
  detachDubProject('p2');
  expect(dubSession.getState().project?.id).toBe('p1');
  detachDubProject('p1');
  // Another job id makes it another dub, and the late answer of the save no longer applies to it.
  patch({ jobId: 'other' });
  attachDubProject(before, saved(before));
  expect(dubSession.getState().project).toBeUndefined();
});

test('a saved dub is as it was saved, whichever of its languages shows, until it gets another one', () => {
  openDubProject(saved(session));
  const [spanish, french, german] = [
    { lang: 'Spanish', code: 'es' },
    { lang: 'French', code: 'fr' },
    { lang: 'German', code: 'de' },
  ];
  const isSaved = () => dubSession.getState().isSaved;
  // Showing another target only changes the view, since French was among the saved targets. German
  // wasn't, and adding it is a change.
  switchEditingLanguage(french);
  expect(isSaved()).toBe(true);
  switchEditingLanguage(spanish);
  expect(isSaved()).toBe(true);
  setDubMultiTargets([french, german]);
  expect(isSaved()).toBe(false);
});

test('a saved dub takes the open one’s place with all its steps back, but not that of one that was cut off', () => {
  openDub([dubLine('1', 'a')]);
  typeLine('1', 'b');
  patch({ recovery: 'generating' });
  // An interrupted job could no longer be taken up if the session were replaced, so opening is
  // refused until the recovery is gone.
  expect(openDubProject(saved(session))).toBe(false);
  patch({ recovery: null });
  expect(openDubProject(saved(session))).toBe(true);
  // Undo must not lead from the opened project back into the lines of the dub before it.
  expect([dubSession.getState().segments, editHistory.getState().undoDepth]).toEqual([session.segments, 0]);
  // A changed phase alone isn't work that could be lost; an edited line is.
  patch({ phase: 'editing' });
  expect(holdsWork('dub')).toBe(false);
  typeLine('1', 'b');
  expect(holdsWork('dub')).toBe(true);
});
