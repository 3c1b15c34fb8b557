/*
 * Follows whole renders from the request to the finished draft, with the backend's event stream
 * played by a double. A render reads the open document, sends it, turns each event into session
 * state and at the end writes the output into the manuscript it belongs to. Session, query cache
 * and library are shared, so one render has to end before the next begins. The streams are written
 * by hand, which lets a test look at the session between two events, cut the connection or stop
 * midway.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { tr } from '#page/i18n/index.ts';
import { useNews } from '#page/lib/announce.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { activeAppWorkCount } from '#page/lib/backend/activities.ts';
import { begunBook } from '#page/lib/longform/begun-books.ts';
import type { LongformDraft } from '#page/lib/longform/draft.ts';
import { longformSession, replaceLongform } from '#page/lib/longform/longform-session.ts';
import { projectLibrary } from '#page/lib/longform/project-library.ts';
import { renderLongform, stopLongform } from '#page/lib/longform/render.ts';
import { answerRequests, type Answer } from '#tests/support/page/requests.ts';
import type { UnfinishedBook } from '#shared/wire/narration.ts';

/**
 * One data line for each event, as in server-sent events.
 */
const events = (...list: object[]) => list.map((event) => `data: ${JSON.stringify(event)}\n`).join('');
const session = () => longformSession.getState();

/** A stream that is written from outside, in pieces of any size. */
function openStream() {
  const encoder = new TextEncoder();
  // The stream calls start within its constructor, so the controller is there before openStream
  // returns.
  let controller!: ReadableStreamDefaultController<Uint8Array>;
  const cancelled = vi.fn();
  const body = new ReadableStream<Uint8Array>({ start: (given) => void (controller = given), cancel: cancelled });
  return {
    body,
    cancelled,
    write: (text: string) => controller.enqueue(encoder.encode(text)),
    end: () => controller.close(),
    // Makes the next read fail with a TypeError, as fetch does when the network drops.
    breakOff: () => controller.error(new TypeError('network error')),
  };
}

const begin = (
  mode: 'stories' | 'audiobook',
  draft: Partial<LongformDraft>,
  answer: Answer,
  unfinished?: UnfinishedBook,
) => {
  let body = '';
  const respond = async (request: Request) => {
    body = await request.text();
    return answer;
  };
  // Which of the three is asked depends on the mode and on whether a book is gone on with. The
  // slash of job/7 has to be encoded, or the path would have one part more.
  const made = answerRequests({
    'POST /audiobook': respond,
    'POST /longform/render': respond,
    'POST /audiobook/resume/job%2F7': respond,
  });
  // The document must be in place before the render starts, as renderLongform is given just the
  // mode. `ended` isn't awaited here, so that a test can write to the stream meanwhile.
  replaceLongform(mode, draft);
  const ended = renderLongform(mode, unfinished);
  return { made, ended, sent: () => JSON.parse(body) as Record<string, unknown> };
};

const BROKE_OFF = tr('audiobook.broke_off', { resume: tr('common.resume') });

// Drops the engine list that a test below puts in, which would limit the languages of later
// renders.
beforeEach(() => queryClient.clear());
afterEach(() => vi.unstubAllGlobals());

test('a book is followed chapter by chapter, and the finished one belongs to its manuscript', async () => {
  const stream = openStream();
  const script = '# One\n[voice:Ann]a\n# Two\nb [voice:Bo]c';
  const { ended, sent } = begin('audiobook', { script, title: 'Night', voiceCast: { Ann: 'demo0001' } }, stream);
  const { result: news } = await renderHook(useNews);
  // A second render while one runs does nothing: the audiobook stays active below.
  void renderLongform('stories');
  const started = events(
    { type: 'started', chapters: '3' },
    { type: 'chapter', index: 0, title: 'Öne', duration_s: 2 },
  );
  // The first event is 40 characters long, so the cut at 80 falls inside the JSON of the second.
  // The reader has to keep the broken line until its rest arrives.
  stream.write(started.slice(0, 80));
  stream.write(started.slice(80));
  await expect.poll(() => session().completed).toBe(1);
  expect(session()).toMatchObject({ active: 'audiobook', stage: 'rendering', total: 3 });
  // No event announces the start of a chapter; when the first is done, the next one counts as
  // rendering.
  expect(session().chapters.map(({ status }) => status)).toEqual(['done', 'rendering', 'pending']);
  expect(activeAppWorkCount()).toBe(1);

  // The index 5 lies beyond the three chapters. It raises `completed` to 6 but adds no chapter to
  // the output, and the failed chapter doesn't stop the book.
  stream.write(
    events(
      { type: 'chapter_error', index: 1, title: 'Two', error: 'No voice' },
      { type: 'chapter', index: 2, title: 'Three', cached: 1, duration_ms: 900, duration_s: 0.9 },
      { type: 'chapter', index: 5 },
      { type: 'assembling' },
      { type: 'done', output: 'Night.m4b', cached_chapters: 1, failed_chapters: ['Two'] },
    ),
  );
  stream.end();
  await ended;
  expect(session()).toMatchObject({ active: null, stage: '', completed: 6, failed: 1, error: null });
  await expect.poll(() => news.current.text).toBe('Night: Ready');
  expect(session().drafts.audiobook).toMatchObject({
    output: 'Night.m4b',
    outputScript: script,
    outputChapters: [
      { title: 'Öne', status: 'done', duration_s: 2 },
      { title: 'Two', status: 'failed', error: 'No voice' },
      { title: 'Three', status: 'cached', duration_s: 0.9, duration_ms: 900 },
    ],
    outputCachedChapters: 1,
    outputFailedChapters: 1,
  });
  expect(activeAppWorkCount()).toBe(0);
  // Bo is in the script but has no voice assigned, so the map holds just Ann.
  expect(sent()).toEqual({
    text: script,
    default_voice: null,
    voice_map: { Ann: 'demo0001' },
    language: 'Auto',
    format: 'm4b',
    metadata: { title: 'Night' },
    loudness: 'off',
    cover_path: null,
    lexicon: {},
  });
});

const done = (output: string) => events({ type: 'started', chapters: 1 }, { type: 'done', output });
// An empty answer marks the cases that must be refused before any request is made; the count of
// requests at the end relies on it. A `done` without an output is treated like a broken
// connection, and a and A are the same word.
test.each<[what: string, draft: Partial<LongformDraft>, answer: Answer, error: string | null]>([
  ['a finished book', {}, { body: done('a.m4b') }, null],
  ['a stop by the backend', {}, { body: events({ type: 'stopped' }) }, null],
  ['a book without a file', {}, { body: done('') }, BROKE_OFF],
  ['no body', {}, { status: 204 }, 'no response stream'],
  ['a refusal', {}, { status: 503, body: { detail: 'Busy.' } }, 'Busy.'],
  ['an error on the way', {}, { body: events({ type: 'error', detail: 'Out of memory.' }) }, 'Out of memory.'],
  ['a language that the engine lacks', { language: 'Basque' }, {}, 'Choose a supported language'],
  [
    'the same word twice',
    { lexicon: ['a', 'A'].map((word) => ({ word, pronunciation: 'x' })) },
    {},
    'Duplicate pronunciation words',
  ],
])('%s is told as it is', async (_, draft, answer, error) => {
  // With English as the engine's one language, Basque is refused, while the other cases don't
  // choose a language and pass.
  queryClient.setQueryData(queryKeys.engines, {
    tts: { active: 'piper', backends: [{ id: 'piper', supported_language_names: ['English'] }] },
  });
  const { ended, made } = begin('audiobook', draft, answer);
  await ended;
  expect(session()).toMatchObject({ error, active: null });
  expect(made).toHaveLength(Object.keys(answer).length ? 1 : 0);
});

test('a connection that breaks is a failure, a stop is none, and an error hangs up', async () => {
  const broken = openStream();
  // Given an unfinished book, the render asks for its job instead of starting anew.
  const first = begin('stories', {}, broken, { job_id: 'job/7', title: '', total_chapters: 1 });
  broken.write(events({ type: 'started', chapters: 1 }));
  await expect.poll(() => session().stage).toBe('rendering');
  broken.breakOff();
  await first.ended;
  expect(session().error).toBe(BROKE_OFF);

  const stream = openStream();
  const second = begin('stories', {}, stream);
  // The stop should meet a request that is under way, so the test waits until it was made.
  await expect.poll(() => second.made).toHaveLength(1);
  stopLongform();
  // The same break that was a failure above is none after a stop.
  stream.breakOff();
  await second.ended;
  expect(session()).toMatchObject({ error: null, stopped: true, active: null });

  const late = openStream();
  const finished = begin('stories', {}, late);
  late.write(events({ type: 'done', output: 'story.m4b' }));
  await expect.poll(() => session().drafts.stories.output).toBe('story.m4b');
  // Once `done` has come, the book is there and a break changes nothing.
  late.breakOff();
  await finished.ended;
  expect(session().error).toBeNull();

  const failing = openStream();
  const third = begin('stories', {}, failing);
  failing.write(events({ type: 'error', code: 'x', reason: 'Out of memory.' }));
  // The stream is neither closed nor broken by the test, so the render can end just by cancelling
  // it itself. Otherwise the connection would stay open behind a failed book.
  await third.ended;
  expect(session()).toMatchObject({ error: 'Out of memory.', failure: { reason: 'Out of memory.' } });
  expect(failing.cancelled).toHaveBeenCalledOnce();
});

test('a book that is gone on with keeps its words and name, and never becomes the sound of another one', async () => {
  const fog: Partial<LongformDraft> = { title: 'Fog', script: 'Before.\n# One\na\n# Two\nb' };
  const unfinished = { job_id: 'job/7', title: 'Fog', total_chapters: 3 };
  const first = openStream();
  const begun = begin('audiobook', fog, first);
  first.write(events({ type: 'started', chapters: 3 }));
  // The text before the first heading is a chapter without a title, which makes three.
  await expect.poll(() => session().chapters.map(({ title }) => title)).toEqual(['', 'One', 'Two']);
  stopLongform();
  first.breakOff();
  await begun.ended;

  const finish = (failed_chapters: string[]) => ({
    body: events({ type: 'started', chapters: 3 }, { type: 'done', output: 'fog.m4b', failed_chapters }),
  });
  // The script has grown since the book was begun. The sound belongs to the words it was begun
  // with, so outputScript must be the old text, or the page would take the new line as spoken.
  await begin('audiobook', { ...fog, script: `${fog.script}\nMore.` }, finish(['Two']), unfinished).ended;
  expect(session().drafts.audiobook).toMatchObject({ output: 'fog.m4b', outputScript: fog.script });

  // The last run ended with a failed chapter, so the book can be gone on with once more, now while
  // another manuscript is open.
  const other = begin('audiobook', { title: 'Harbour', script: 'Ships.' }, finish([]), unfinished);
  expect(session()).toMatchObject({ activeName: 'Fog', activeIsOpen: false });
  await other.ended;
  expect(session()).toMatchObject({ error: null, drafts: { audiobook: { title: 'Harbour', output: '' } } });
  // The finished sound has no open manuscript to go to, so Fog is saved as a project with its own
  // words, and Harbour keeps an empty output.
  expect(await projectLibrary.list()).toMatchObject([
    { name: 'Fog', mode: 'audiobook', draft: { ...fog, output: 'fog.m4b', outputScript: fog.script } },
  ]);
  // Finished without a failed chapter, the book is no longer kept among the begun ones.
  expect(begunBook('audiobook', unfinished)).toBeNull();
});
