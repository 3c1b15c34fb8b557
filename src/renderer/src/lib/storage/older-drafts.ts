import * as v from 'valibot';
import { ifSound } from '#shared/utils/stored.ts';
import { partsOfDraft, readDraft, writeDraft } from './local-store.ts';
import type { DraftKey, PartKey } from './stored-keys.ts';

/** Older versions kept only one of each, with the voice that it was about in it. */
const FORMS = ['new-voice', 'new-voice-portrait', 'edited-voice', 'edited-voice-clip'] as const satisfies DraftKey[];
const RECORDINGS = [
  'recorded-clip',
  'recorded-replacement',
  'recorded-speech',
  'recorded-source',
] as const satisfies DraftKey[];

const aboutVoice = v.looseObject({ subject: v.pipe(v.string(), v.nonEmpty()) });
const oneClip = v.looseObject({ file: v.file(), id: ifSound(v.string()), refText: ifSound(v.string()) });

function moveForm(key: DraftKey): void {
  const kept = readDraft(key);
  if (!v.is(aboutVoice, kept)) return;
  const { subject, ...draft } = kept;
  writeDraft(key, null);
  writeDraft(`${key}/${subject}`, draft);
}

function moveRecording(key: DraftKey): void {
  const kept = readDraft(key);
  if (!kept) return;
  const own = [key, v.is(aboutVoice, kept) && kept.subject, crypto.randomUUID()].filter(Boolean).join('/') as PartKey;
  const pieces = partsOfDraft(key).map((part) => [part.replace(key, own) as PartKey, readDraft(part) as Blob] as const);
  writeDraft(key, null);
  writeDraft(own, { began: 0 });
  for (const [part, piece] of pieces) writeDraft(part, piece);
}

/** There was one unsaved clip, and its words lay with it only while another voice spoke. */
function moveClip(): void {
  const kept = readDraft('clip');
  if (!v.is(oneClip, kept)) return;
  const { objectUrl: _, ...clip } = kept;
  const { id = crypto.randomUUID(), refText } = clip;
  writeDraft('clip', { speaks: refText === undefined ? id : undefined });
  // Whether it was recorded nobody has noted: it may be nowhere else.
  writeDraft(`clip/${id}`, { refText: '', instruct: '', recorded: true, ...clip, id });
}

/** What waits in the forms of older versions goes on in those of today. Before anything reads it. */
export function moveOlderDrafts(): void {
  FORMS.forEach(moveForm);
  RECORDINGS.forEach(moveRecording);
  moveClip();
}
