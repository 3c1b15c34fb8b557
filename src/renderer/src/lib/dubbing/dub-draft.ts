import * as v from 'valibot';
import type { StoreApi } from 'zustand/vanilla';
import { readSound, soundEntries } from '#shared/utils/stored.ts';
import { keptDocument } from '../storage/kept-document.ts';
import { restoreDubDraft } from './restore-draft.ts';
import { sentLines } from './sent-lines.ts';
import { type DubSession, KEPT_FIELDS } from './session-fields.ts';

/** As a list, of which only what changes is written. */
const fingerprintList = v.object({
  fingerprints: soundEntries(v.tuple([v.string(), v.string(), v.string()])),
});
type FingerprintList = v.InferOutput<typeof fingerprintList>;

/** Without these a step that is cut off could not be found again. */
const AT_ONCE = ['phase', 'taskId', 'recovery'] as const;

const kept = keptDocument<FingerprintList>('dub');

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

/** The session as the last page left it. */
export function readDubDraft(): DubSession {
  const draft = kept.read();
  const fingerprintsByLang: DubSession['fingerprintsByLang'] = {};
  for (const [language, line, fingerprint] of readSound(fingerprintList, draft).fingerprints)
    (fingerprintsByLang[language] ??= {})[line] = fingerprint;
  return restoreDubDraft({ ...(draft as object | undefined), fingerprintsByLang });
}

export function keepDubDraft(store: Pick<StoreApi<DubSession>, 'getState' | 'subscribe'>): void {
  store.subscribe((session, before) => {
    const differs = (field: keyof DubSession) => session[field] !== before[field];
    if (!KEPT_FIELDS.some(differs)) return;
    kept.save(() => draftOf(store.getState()));
    if (AT_ONCE.some(differs)) kept.flush();
  });
}
