import type { StoreApi } from 'zustand/vanilla';
import { fieldsOf } from '#shared/utils/parse-record.ts';
import { keptDocument } from '../storage/kept-document.ts';
import type { DubSession } from './dub-session.ts';
import { restoreDubDraft } from './restore-draft.ts';

type Fingerprint = [language: string, line: string, fingerprint: string];

/** Of no use to another page. */
const TRANSIENT = new Set(['rendersByLang', 'event', 'error', 'failure', 'asrModelMissing']);
/** Without these a step that is cut off could not be found again. */
const AT_ONCE = ['phase', 'taskId', 'recovery'] as const;

const kept = keptDocument<Record<string, unknown>>('dub');

/** As a list, of which only what changes is written. */
let listed: { source: unknown; fingerprints: Fingerprint[] } = { source: null, fingerprints: [] };
function listFingerprints(source: DubSession['fingerprintsByLang']): Fingerprint[] {
  if (listed.source !== source) {
    const fingerprints = Object.entries(source).flatMap(([language, lines]) =>
      Object.entries(lines).map(([line, fingerprint]): Fingerprint => [language, line, fingerprint]),
    );
    listed = { source, fingerprints };
  }
  return listed.fingerprints;
}

function draftOf({ fingerprintsByLang, ...session }: DubSession) {
  const lasting = Object.entries(session).filter(([field]) => !TRANSIENT.has(field));
  return { ...Object.fromEntries(lasting), fingerprints: listFingerprints(fingerprintsByLang) };
}

/** The session as the last page left it. */
export function readDubDraft(defaults: DubSession): DubSession {
  const { fingerprints, ...draft } = fieldsOf(kept.read());
  const fingerprintsByLang: DubSession['fingerprintsByLang'] = {};
  for (const [language, line, fingerprint] of (fingerprints ?? []) as Fingerprint[])
    (fingerprintsByLang[language] ??= {})[line] = fingerprint;
  return restoreDubDraft({ ...draft, fingerprintsByLang }, defaults);
}

export function keepDubDraft(store: Pick<StoreApi<DubSession>, 'getState' | 'subscribe'>): void {
  store.subscribe((session, before) => {
    const differs = (field: string) => session[field as keyof DubSession] !== before[field as keyof DubSession];
    if (!Object.keys({ ...before, ...session }).some((field) => !TRANSIENT.has(field) && differs(field))) return;
    kept.save(() => draftOf(store.getState()));
    if (AT_ONCE.some(differs)) kept.flush();
  });
}
