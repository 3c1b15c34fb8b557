import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { tr } from '#page/i18n/index.ts';
import { dubLocked } from '#page/lib/dubbing/dub-lock.ts';
import { dubSession, useDub } from '#page/lib/dubbing/dub-session.ts';
import { replaceDubSegmentTexts } from '#page/lib/dubbing/line-edits.ts';
import type { DubSession } from '#page/lib/dubbing/session-fields.ts';
import { translationTargetCode } from '#page/lib/languages/language-codes.ts';
import { toast } from '#page/lib/toast.ts';
import { type DubLine, textIn } from '#page/lib/dubbing/line.ts';
import { selectLine } from '../view/shown-lines.ts';
import {
  collectMatches,
  nextMatchIndex,
  replaceAllMatches,
  replaceMatch,
  type SearchedField,
  type SegmentMatch,
  type TextUpdate,
} from './matches.ts';

interface Find {
  query: string;
  replacement: string;
  /** Of the current match. */
  index: number;
  /** Somebody has gone to a match since the words were typed: the next step leads to another one. */
  anchored: boolean;
}

const fresh: Find = { query: '', replacement: '', index: 0, anchored: false };

const findState = createStore<Find>(() => fresh);

export const resetFind = (): void => findState.setState(fresh, true);

/** What can be seen of the lines. */
const seen = (lines: readonly DubLine[], code: string | undefined) =>
  lines.map((line) => ({ id: line.id, text: textIn(line, code), text_original: line.source }));

const seenNow = () => {
  const { segments, target } = dubSession.getState();
  return seen(segments, translationTargetCode(target));
};

let last: { lines: readonly DubLine[]; target: string; query: string; matches: SegmentMatch[] } | undefined;

/** The rows and the bar all ask for them: they are looked for once. */
function matchesIn({ segments: lines, target }: DubSession, query: string): readonly SegmentMatch[] {
  if (last?.lines !== lines || last.target !== target || last.query !== query) {
    // Without a query nobody needs to go through all lines.
    const matches = query ? collectMatches(seen(lines, translationTargetCode(target)), query) : [];
    last = { lines, target, query, matches };
  }
  return last.matches;
}

const matchesNow = () => matchesIn(dubSession.getState(), findState.getState().query);

/** Edits may have taken matches away. */
const within = (count: number, index: number) => Math.max(0, Math.min(index, count - 1));

export const typeQuery = (query: string): void => findState.setState({ query, index: 0, anchored: false });
export const typeReplacement = (replacement: string): void => findState.setState({ replacement });

function goTo(index: number): void {
  const match = matchesNow()[index];
  if (!match) return;
  findState.setState({ index, anchored: true });
  selectLine(match.id);
}

export function step(delta: 1 | -1): void {
  const { length } = matchesNow();
  const { index, anchored } = findState.getState();
  const current = within(length, index);
  // The first match is marked while it is typed, and not gone to yet.
  goTo(delta === 1 && !anchored ? current : nextMatchIndex(length, current, delta));
}

function write(updates: readonly TextUpdate[], count: number): boolean {
  const code = translationTargetCode(dubSession.getState().target);
  if (updates.length === 0 || dubLocked() || replaceDubSegmentTexts(updates, code) === 0) return false;
  toast.success(tr('segment.replace_done', { count }));
  return true;
}

/** The current match; the one after it is then the current one. */
export function replaceCurrent(): void {
  const matches = matchesNow();
  const { index, replacement } = findState.getState();
  const current = within(matches.length, index);
  const match = matches[current];
  const update = match && replaceMatch(seenNow(), match, replacement);
  if (update && write([update], 1)) goTo(within(matchesNow().length, current));
}

export function replaceAll(): void {
  const { query, replacement } = findState.getState();
  const { updates, count } = replaceAllMatches(seenNow(), query, replacement);
  if (write(updates, count)) findState.setState({ index: 0, anchored: false });
}

/** What the bar shows. */
export function useSegmentFind() {
  const { query, replacement, index } = useStore(findState);
  const matches = useDub((session) => matchesIn(session, query));
  const current = within(matches.length, index);
  return {
    query,
    replacement,
    matchIndex: current,
    matchCount: matches.length,
    canReplace: matches[current]?.field === 'text',
    canReplaceAll: matches.some(({ field }) => field === 'text'),
  };
}

export const useFindQuery = (): string => useStore(findState, ({ query }) => query);

/** The current match, if it is in this text. */
export function useActiveMatch(id: string, field: SearchedField): SegmentMatch | undefined {
  const query = useFindQuery();
  const index = useStore(findState, (find) => find.index);
  return useDub((session) => {
    const matches = matchesIn(session, query);
    const match = matches[within(matches.length, index)];
    return match?.id === id && match.field === field ? match : undefined;
  });
}
