import { replaceEqualDeep } from '@tanstack/react-query';
import * as v from 'valibot';
import type { StoreApi } from 'zustand/vanilla';
import { readSound, soundEntries } from '#shared/utils/stored.ts';
import { keptDocument } from '../storage/kept-document.ts';
import { restoreDubDraft } from './restore-draft.ts';
import { sentLines } from './sent-lines.ts';
import { type DubSession, initial, isSettled, KEPT_FIELDS, keptSession } from './session-fields.ts';
import { findStepElsewhere, followStepElsewhere, leaveStepElsewhere } from './step-elsewhere.ts';
import { stepController } from './step-state.ts';

/** As a list, of which only what changes is written. */
const fingerprintList = v.object({
  fingerprints: soundEntries(v.tuple([v.string(), v.string(), v.string()])),
});
type FingerprintList = v.InferOutput<typeof fingerprintList>;

/** Without these a step that is cut off could not be found again. */
const AT_ONCE = ['phase', 'taskId', 'recovery'] as const;

/** Its lines are written in the language that shows. */
const kept = keptDocument<FingerprintList>('dub', { isWhole: true });

let listed: FingerprintList & { source: unknown } = { source: null, fingerprints: [] };
function listFingerprints(source: DubSession['fingerprintsByLang']): FingerprintList['fingerprints'] {
  if (listed.source !== source) {
    const fingerprints = Object.entries(source).flatMap(([language, lines]) =>
      Object.entries(lines).map(([line, fingerprint]): [string, string, string] => [language, line, fingerprint]),
    );
    listed = { source, fingerprints };
  }
  return listed.fingerprints;
}

const draftOf = (session: DubSession) => ({
  ...Object.fromEntries(KEPT_FIELDS.map((field) => [field, session[field]])),
  segments: sentLines(session),
  fingerprintsByLang: undefined,
  fingerprints: listFingerprints(session.fingerprintsByLang),
});

function sessionOf(draft: unknown): DubSession {
  const fingerprintsByLang: DubSession['fingerprintsByLang'] = {};
  for (const [language, line, fingerprint] of readSound(fingerprintList, draft).fingerprints)
    (fingerprintsByLang[language] ??= {})[line] = fingerprint;
  return restoreDubDraft({ ...(draft as object | undefined), fingerprintsByLang });
}

let opened: unknown;
/** The session as the last page left it. */
export const readDubDraft = (): DubSession => sessionOf((opened = kept.read()));

const stepOf = v.pick(keptSession, ['phase']);

type Store = Pick<StoreApi<DubSession>, 'getState' | 'setState' | 'subscribe'>;

/** The session takes over what another window has made of the dub: nothing of that is to be written. */
let isFollowing = false;

export function keepDubDraft(store: Store): void {
  store.subscribe((session, before) => {
    const differs = (field: keyof DubSession) => session[field] !== before[field];
    if (isFollowing || !KEPT_FIELDS.some(differs)) return;
    kept.save(() => draftOf(store.getState()));
    if (AT_ONCE.some(differs)) kept.flush();
  });
}

let onOthersLines = () => {};
/** For what leads back to lines of before. */
export const onLinesFromElsewhere = (callback: () => void): void => void (onOthersLines = callback);

function takeOver(store: Store, theirs: DubSession): void {
  const now = store.getState();
  const { rendersByLang, event, error, failure, asrModelMissing } = now.jobId === theirs.jobId ? now : initial;
  const next = replaceEqualDeep(now, { ...theirs, rendersByLang, event, error, failure, asrModelMissing });
  isFollowing = true;
  store.setState(next, true);
  // They know whether its project has all of that.
  store.setState({ isSaved: theirs.isSaved });
  isFollowing = false;
  if (next.segments !== now.segments) onOthersLines();
}

/** Shows what other windows make of the dub. A step that runs there locks it here, too. */
export function followDubDraft(store: Store): void {
  function show(draft: unknown, isAtWork: boolean): void {
    const session = sessionOf(draft);
    const { phase } = readSound(stepOf, draft);
    if (!isAtWork || isSettled(phase)) {
      leaveStepElsewhere();
      return takeOver(store, session);
    }
    followStepElsewhere(() => show(draft, false));
    takeOver(store, { ...session, phase, recovery: null });
  }
  kept.follow((draft) => {
    // What a step works on here stays as it is.
    if (stepController()) return false;
    show(draft, true);
    return true;
  });
  if (isSettled(readSound(stepOf, opened).phase)) return;
  void findStepElsewhere().then((isAtWork) => {
    if (isAtWork && !stepController()) show(opened, true);
  });
}
