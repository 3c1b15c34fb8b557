/*
 * Gives `window` two steps for measuring how edits to a dub are saved: `openLines` fills the
 * session with a generated dub and stores it, then `typeLetters` adds letters to its middle line.
 * Both wait until the store is flushed.
 */
import { dubSession } from '#page/lib/dubbing/dub-session.ts';
import { initial } from '#page/lib/dubbing/session-fields.ts';
import { typeDubSegment } from '#page/lib/dubbing/line-edits.ts';
import { textIn } from '#page/lib/dubbing/line.ts';
import { flushDocuments } from '#page/lib/storage/open-documents.ts';
import { flushLocalStore } from '#page/lib/storage/local-store.ts';
import { dubLine, linesIn } from '../dubbing.ts';

/**
 * Open documents go first, so that the flush of the store, which is awaited, comes after them.
 */
const save = () => {
  flushDocuments();
  return flushLocalStore();
};
const SPOKEN = 'For forty years he climbed these stairs, every single evening.';

/** A dub into two languages that was generated once. */
const openLines = (count: number) => {
  const lines = Array.from({ length: count }, (_, at) =>
    dubLine(`${at}`, SPOKEN, {
      start: at * 4,
      end: at * 4 + 3,
      text_original: SPOKEN,
      translations: { es: SPOKEN, fr: SPOKEN },
      speaker_id: `Speaker ${at % 3}`,
      sync_ratio: 1,
    }),
  );
  const fingerprints = Object.fromEntries(lines.map(({ id }) => [id, `${id}-${'0'.repeat(60)}`]));
  const fingerprintsByLang = { es: fingerprints, fr: fingerprints };
  // `true` replaces the whole state, so nothing of an earlier dub stays.
  dubSession.setState({ ...initial, jobId: 'job', phase: 'done', segments: linesIn(lines), fingerprintsByLang }, true);
  return save();
};

/** Each is saved by itself, as if somebody typed slowly. */
const typeLetters = async (count: number) => {
  for (let letter = 0; letter < count; letter++) {
    const { segments } = dubSession.getState();
    // Read anew for each letter, as the text has grown by then. At least one line must be open.
    const line = segments[segments.length >> 1]!;
    typeDubSegment(line.id, `${textIn(line, 'es')}x`, 'es');
    await save();
  }
};

Object.assign(window, { openLines, typeLetters });
