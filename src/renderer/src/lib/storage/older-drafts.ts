import { fieldsOf } from '#shared/utils/parse-record.ts';
import { partsOfDraft, readDraft, writeDraft } from './local-store.ts';
import type { DraftKey, PartKey } from './stored-keys.ts';

/** Older versions kept only one of each, with what it was about in it. */
const ONCE_SINGLE = [
  'new-voice',
  'new-voice-portrait',
  'edited-voice',
  'edited-voice-clip',
  'recorded-replacement',
] as const satisfies DraftKey[];

function moveToSubject(key: DraftKey): void {
  const { subject, ...draft } = fieldsOf(readDraft(key));
  if (typeof subject !== 'string' || !subject) return;
  const own: PartKey = `${key}/${subject}`;
  const pieces = partsOfDraft(key).map((part) => [part.replace(key, own) as PartKey, readDraft(part) as Blob] as const);
  writeDraft(key, null);
  writeDraft(own, draft);
  for (const [part, piece] of pieces) writeDraft(part, piece);
}

/** There was one unsaved clip, and its words lay with it only while another voice spoke. */
function moveClip(): void {
  const { objectUrl: _, ...clip } = fieldsOf(readDraft('clip'));
  if (!(clip['file'] instanceof File)) return;
  const { id = crypto.randomUUID(), refText } = clip as { id?: string; refText?: string };
  writeDraft('clip', { speaks: refText === undefined ? id : undefined });
  // Whether it was recorded nobody has noted: it may be nowhere else.
  writeDraft(`clip/${id}`, { refText: '', instruct: '', recorded: true, ...clip, id });
}

/** What waits in the forms of older versions goes on in those of today. Before anything reads it. */
export function moveOlderDrafts(): void {
  ONCE_SINGLE.forEach(moveToSubject);
  moveClip();
}
