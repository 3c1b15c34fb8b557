/*
 * Routes that bring lines into a dub or work on those it has. Lines come from a file, from
 * captions or from pasted text; the other two calls send the whole list as `segments` and get an
 * answer of their own type.
 */
import * as v from 'valibot';
import type { SentLine } from '../../dub-line.ts';
import type { CaptionAnswer, DubLines, ImportedSubtitles, MirrorAnswer, PastedLines } from '../../dubbing.ts';
import { text, unread, upload } from '../../fields.ts';
import { gives, route } from '../../route.ts';

/**
 * Shared by `clean` and `mirror`, so both take the same shape of list. The pure mark lets a
 * bundler drop the call where neither route is used.
 */
const segments = /* @__PURE__ */ v.array(unread<SentLine>());

export const importSubtitles = route('POST /dub/import-srt/{id}', {
  summary: 'Take the lines from a subtitle file',
  guests: true,
  form: { file: upload },
  gives: gives<ImportedSubtitles>(),
});

export const takeCaptions = route('POST /dub/use-downloaded-captions/{id}', {
  summary: 'Take the lines from the captions that came with a link',
  guests: true,
  gives: gives<CaptionAnswer>(),
});

export const clean = route('POST /dub/cleanup-segments/{id}', {
  summary: 'Join fragments of lines and drop repeated ones',
  guests: true,
  json: { segments },
  gives: gives<DubLines>(),
});

export const mirror = route('POST /dub/prosody-mirror/{id}', {
  summary: 'Put into words how each line is spoken in the film',
  guests: true,
  json: { segments },
  gives: gives<MirrorAnswer>(),
});

/**
 * The only path here without an `{id}`: the pasted text is all that is sent.
 */
export const readPasted = route('POST /dub/parse-subtitle-text', {
  summary: 'The lines of subtitles that were pasted',
  guests: true,
  json: { text },
  gives: gives<PastedLines>(),
});
