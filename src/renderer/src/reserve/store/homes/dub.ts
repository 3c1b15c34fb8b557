/*
 * Shows the open dub session as flat fields of this store and writes changes back into it. `read`
 * renames fields through three tables and derives the rest, such as the language code and the
 * presets by line. `write` works in two parts: progress, the project and the phase go in at any
 * time, while lines and settings are dropped without an error if the dub is locked. Several
 * patches follow one another, so later steps read the session as the earlier ones left it.
 */
import { dubLocked } from '#page/lib/dubbing/dub-lock.ts';
import { dubSession, patch } from '#page/lib/dubbing/dub-session.ts';
import { commitSegmentEdit } from '#page/lib/dubbing/edit-history.ts';
import { withFields } from '#page/lib/dubbing/line-fields.ts';
import { readLine, sentLines } from '#page/lib/dubbing/sent-lines.ts';
import type { DubSession } from '#page/lib/dubbing/session-fields.ts';
import { setDubMultiTargets, setDubTarget } from '#page/lib/dubbing/session-settings.ts';
import { translationTargetCode, translationTargetLabel } from '#page/lib/languages/language-codes.ts';
import { progressOf, withProgress } from './dub-progress.ts';
import { fromNames, underNames, type Home } from './home.ts';

/** How the work on it stands: whoever works on it says so. */
const PROGRESS = {
  dubJobId: 'jobId',
  dubStep: 'phase',
  dubInputType: 'inputType',
  dubTaskId: 'taskId',
  dubFilename: 'filename',
  dubDuration: 'duration',
  dubTracks: 'tracks',
  dubFailure: 'failure',
  dubError: 'error',
} as const;

/** What people choose, while nothing works on the dub. */
const SETTINGS = {
  dubSourceLangCode: 'sourceLanguage',
  dubNumSpeakers: 'numSpeakers',
  dubDialect: 'dialect',
  dubInstruct: 'instruct',
  translateQuality: 'quality',
  autoGlossary: 'autoGlossary',
  reflectPass: 'reflectPass',
  condenseSuggest: 'condenseSuggest',
  timingStrategy: 'timingStrategy',
  fitOptions: 'fitOptions',
  voiceMatch: 'voiceMatch',
} as const;

const EXPORT = { defaultTrack: 'track', dualSubs: 'dual', burnSubs: 'burn', karaokeSubs: 'karaoke' } as const;

/**
 * exportTracks turns the list of excluded names around: tracks ['de'] with excluded ['original']
 * give { original: false, de: true }.
 */
function read() {
  const session = dubSession.getState();
  const { segments, target, multiTargets, tracks, exportOptions, project } = session;
  const { track = '', dual = false, burn = false, karaoke = false, preserveBg = true, excluded = [] } = exportOptions;
  return {
    ...underNames(session, PROGRESS),
    ...progressOf(session),
    activeProjectId: project?.id ?? null,
    activeProjectName: project?.name ?? '',
    ...underNames(session, SETTINGS),
    ...underNames({ track, dual, burn, karaoke }, EXPORT),
    preserveBg,
    exportTracks: Object.fromEntries(['original', ...tracks].map((name) => [name, !excluded.includes(name)])),
    dubSegments: sentLines(session),
    /** By line. */
    segmentEffectPresets: Object.fromEntries(
      segments.flatMap(({ id, effect_preset: preset }) => (preset ? [[id, preset]] : [])),
    ),
    isTranslating: session.phase === 'translating',
    dubLang: target,
    dubLangCode: translationTargetCode(target) ?? '',
    multiLangs: multiTargets.map(({ code }) => code),
  };
}
type DubFields = ReturnType<typeof read>;

function writeSettings({ dubLang, dubLangCode, multiLangs, exportTracks, preserveBg, ...fields }: Partial<DubFields>) {
  const { exportOptions } = dubSession.getState();
  // The way back from `read`: names set to false become the list, and undefined means that no
  // tracks were given, so the old list stays. An empty list is truthy, so it is written and ends
  // all exclusions.
  const excluded = exportTracks && Object.keys(exportTracks).filter((name) => !exportTracks[name]);
  const chosen = {
    ...fromNames<DubSession['exportOptions']>(fields, EXPORT),
    ...(excluded && { excluded }),
    ...(preserveBg !== undefined && { preserveBg }),
  };
  patch({
    ...fromNames<DubSession>(fields, SETTINGS),
    ...(Object.keys(chosen).length > 0 && { exportOptions: { ...exportOptions, ...chosen } }),
  });
  // A label given directly wins over the code. Without either, or for a code with no label, the
  // target stays as it is.
  const label = dubLang ?? translationTargetLabel(dubLangCode);
  if (label) setDubTarget(label);
  if (multiLangs) setDubMultiTargets(multiLangs.map((code) => ({ code, lang: translationTargetLabel(code) ?? code })));
}

/** Names the saved project that the dub belongs to. Another one doesn't have its lines yet. */
function writeProject(change: Partial<DubFields>) {
  // A change may name only the id or only the name; the other half comes from the session. isSaved
  // survives only under the same id, as in a renaming, and a null id takes the project off the
  // dub.
  const before = read();
  const { activeProjectId: id, activeProjectName: name } = { ...before, ...change };
  const isSaved = id === before.activeProjectId && dubSession.getState().isSaved;
  patch({ project: id ? { id, name } : undefined, isSaved });
}

const has = (change: object, ...fields: (keyof DubFields)[]) => fields.some((field) => Object.hasOwn(change, field));

/** The dub that is open. */
export const dub: Home<DubFields> = {
  read,
  write({ dubSegments, segmentEffectPresets: presets, isTranslating, ...fields }) {
    patch(fromNames<DubSession>(fields, PROGRESS));
    if (has(fields, 'dubPrepStage', 'dubPrepProgress', 'dubProgress', 'dubCurrentSegId'))
      patch({ event: withProgress(dubSession.getState().event, fields) });
    if (has(fields, 'activeProjectId', 'activeProjectName')) writeProject(fields);
    // Compared with the phase as patched above, so isTranslating: false can't push a dub that is,
    // say, 'preparing' on to 'editing'.
    if (isTranslating !== undefined && isTranslating !== read().isTranslating)
      patch({ phase: isTranslating ? 'translating' : 'editing' });
    // Stands below the progress writes, because those come from the work itself and must get
    // through while it runs.
    if (dubLocked()) return;
    const { segments, target } = dubSession.getState();
    const given = dubSegments?.map((line) => readLine(line, translationTargetCode(target)));
    // Presets are laid on the given lines or else on the open ones. A line that the map doesn't
    // name gets an effect_preset of undefined, so the map has to be complete.
    const next = presets
      ? (given ?? segments).map((line) => withFields(line, { effect_preset: presets[line.id] }))
      : given;
    // Lines that come before there is a film are no edit.
    if (next && !commitSegmentEdit(next)) patch({ segments: next });
    writeSettings(fields);
  },
  follow: (tell) => void dubSession.subscribe(tell),
};
