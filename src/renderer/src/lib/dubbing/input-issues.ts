/*
 * Tells whether a failed step is the fault of the source file, and which message key fits that
 * fault. The failure already prepared for display is asked first, then the backend's refusal, from
 * its most specific sign to its bare status.
 */
import type { PlainKey } from '#page/i18n/index.ts';
import * as v from 'valibot';
import { ifSound } from '#shared/utils/stored.ts';
import { ApiError, refusalDetail } from '../api/api-error.ts';
import type { PublicFailure } from '../failure/public-failure.ts';
import type { DubInputIssue } from './session-fields.ts';

/** What only another file helps against. */
export const DUB_INPUT_ISSUE_KEYS = {
  no_audio: 'dub.input_issue_no_audio',
  invalid_media: 'dub.input_issue_invalid_media',
  unsupported: 'dub.input_issue_unsupported',
  empty: 'dub.input_issue_empty',
} as const satisfies Record<DubInputIssue, PlainKey>;

const BY_CODE = new Map<unknown, DubInputIssue>([
  ['no_audio_track', 'no_audio'],
  ['invalid_media_file', 'invalid_media'],
]);
const byTopic = (topic: string | undefined) => BY_CODE.get(topic?.toLowerCase());
const refusal = v.object({ code: ifSound(v.string()), docs_topic: ifSound(v.string()) });

/** The fault of the source behind a failed step; null when the step itself failed. */
export function dubInputIssue(error: unknown, failure?: PublicFailure | null): DubInputIssue | null {
  // `errorClass` counts only when there is no `docsTopic`; a topic that isn't in the map leads on
  // to the error itself.
  const told = byTopic(failure?.docsTopic ?? failure?.errorClass);
  if (told) return told;
  if (!(error instanceof ApiError)) return null;
  const detail = refusalDetail(error, refusal);
  // The order matters: a known code or topic names the fault more exactly than status 415, which
  // therefore comes last.
  return (
    BY_CODE.get(detail?.code ?? error.payload?.['code']) ??
    byTopic(detail?.docs_topic) ??
    (error.status === 415 ? 'unsupported' : null)
  );
}
