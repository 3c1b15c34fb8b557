import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { translationTargetCode } from '../languages/language-codes.ts';
import { onLinesFromElsewhere } from './dub-draft.ts';
import { dubLocked } from './dub-lock.ts';
import { dubSession, patch } from './dub-session.ts';
import type { DubSession } from './session-fields.ts';
import { type DubLine, textIn } from './line.ts';
import { returnToLanguage } from './session-settings.ts';

export const MAX_EDIT_HISTORY = 50;
export const EDIT_HISTORY_COALESCE_MS = 800;

/** What was made of the lines. */
type Made = Pick<DubSession, 'phase' | 'tracks' | 'fingerprintsByLang' | 'subtitleImport'>;

/** Lines are replaced, never changed: the list itself is the snapshot. */
interface Snapshot {
  segments: DubLine[];
  /** The language that the lines were shown in. */
  target: string;
  /** Changes with all speech that is made. */
  renders: DubSession['rendersByLang'];
  /** Only where the step has put other lines in their place. */
  made?: Made | undefined;
  /** The step has put another language in the place of that one. */
  isReplaced?: boolean | undefined;
}

const undoable: Snapshot[] = [];
const redoable: Snapshot[] = [];
/** Edits of one burst, such as the letters of a word, are one step. */
let burst: { group: string; until: number } | null = null;

export const editHistory = createStore(() => ({ undoDepth: 0, redoDepth: 0 }));
export const useDubEditHistory = () => useStore(editHistory);

/** Most letters join the last step: then there is nothing to tell. */
function publish(): void {
  const { undoDepth, redoDepth } = editHistory.getState();
  if (undoDepth !== undoable.length || redoDepth !== redoable.length)
    editHistory.setState({ undoDepth: undoable.length, redoDepth: redoable.length });
}

export const editingAllowed = (): boolean => !dubLocked() && dubSession.getState().phase !== 'idle';

export function madeOfLines(): Made {
  const { phase, tracks, fingerprintsByLang, subtitleImport } = dubSession.getState();
  return { phase, tracks, fingerprintsByLang, subtitleImport };
}

function snapshot({ made, isReplaced }: Pick<Snapshot, 'made' | 'isReplaced'>): Snapshot {
  const { segments, target, rendersByLang } = dubSession.getState();
  return { segments, target, renders: rendersByLang, made, isReplaced };
}

function remember(group: string | undefined, until: number, step: Parameters<typeof snapshot>[0]): void {
  const joins = burst !== null && burst.group === group && Date.now() <= burst.until && undoable.length > 0;
  if (!joins) undoable.push(snapshot(step));
  if (undoable.length > MAX_EDIT_HISTORY) undoable.shift();
  burst = group ? { group, until } : null;
  redoable.length = 0;
}

/**
 * Every edit of the lines that can be undone. `target`: a language that takes the place of the one that shows. False: it was
 * refused.
 */
export function commitSegmentEdit(next: DubLine[], historyGroup?: string, target?: string): boolean {
  if (!editingAllowed() || next === dubSession.getState().segments) return false;
  remember(historyGroup, Date.now() + EDIT_HISTORY_COALESCE_MS, { isReplaced: target !== undefined });
  patch({ segments: next, ...(target && { target }) });
  publish();
  return true;
}

/**
 * What the backend has made of the lines can be undone like an edit, and all that one batch has made in one step. A step
 * that puts others in their place tells what was `made` of them, which comes back with them.
 */
export function commitStep(fields: Partial<DubSession>, batch?: string, made?: Made): void {
  remember(batch, Infinity, { made });
  patch(fields);
  publish();
}

const saySame = (some: readonly DubLine[], others: readonly DubLine[], code: string) =>
  some.length === others.length && some.every((line, index) => textIn(line, code) === textIn(others[index]!, code));

/** Words that a step changes only in another language are shown in that one, or nobody would see what it does. */
function showLanguageOf({ segments, target }: Snapshot): void {
  const now = dubSession.getState();
  const code = translationTargetCode(target);
  const shown = translationTargetCode(now.target);
  if (!code || !shown || code === shown) return;
  if (saySame(segments, now.segments, shown) && !saySame(segments, now.segments, code))
    returnToLanguage({ lang: target, code });
}

const isChanged = (one: DubLine, other: DubLine | undefined, code: string | undefined) =>
  !other ||
  textIn(one, code) !== textIn(other, code) ||
  (['id', 'start', 'end', 'speaker_id', 'profile_id'] as const).some((key) => one[key] !== other[key]);

/** Gives the lines that are others now. */
function step(from: Snapshot[], to: Snapshot[]): DubLine[] {
  if (!editingAllowed()) return [];
  burst = null;
  const taken = from.pop();
  if (!taken) return [];
  if (!taken.isReplaced) showLanguageOf(taken);
  const current = snapshot({ ...taken, made: taken.made && madeOfLines() });
  to.push(current);
  patch({
    segments: taken.segments,
    ...(taken.isReplaced && { target: taken.target }),
    // Speech that came since may have taken the place of the former.
    ...(taken.renders === current.renders && taken.made),
  });
  publish();
  const code = translationTargetCode(dubSession.getState().target);
  return taken.segments.filter((line, index) => isChanged(line, current.segments[index], code));
}

export const undoDubEdit = (): DubLine[] => step(undoable, redoable);
export const redoDubEdit = (): DubLine[] => step(redoable, undoable);

/** For lines that no edit has made: nothing leads back from them. */
export function clearDubEditHistory(): void {
  undoable.length = 0;
  redoable.length = 0;
  burst = null;
  publish();
}

onLinesFromElsewhere(clearDubEditHistory);

export function deleteDubSegments(ids: ReadonlySet<string>): void {
  const { segments } = dubSession.getState();
  const left = segments.filter(({ id }) => !ids.has(id));
  if (left.length < segments.length) commitSegmentEdit(left);
}

export const deleteDubSegment = (id: string): void => deleteDubSegments(new Set([id]));
