/*
 * Runs one render at a time, from the request to the finished file, and keeps the session informed
 * on the way. renderLongform sends the request, consumeLongformStream reads the answer line by
 * line, and followRender turns the events into patches of the session. A finished book goes into
 * the draft while that book is open, and is put aside otherwise. The controller in `running` is
 * both the lock against a second render and the handle by which stopLongform ends the first. A
 * subscription passes the session's state on as the app's activity.
 */
import { isRecord } from '#shared/utils/parse-record.ts';
import type { BookEvent, UnfinishedBook } from '#shared/wire/narration.ts';
import * as audiobookRoutes from '#shared/wire/routes/audiobook.ts';
import * as longformRoutes from '#shared/wire/routes/longform.ts';
import type { Unchecked } from '#shared/wire/unchecked.ts';
import { tr } from '../../i18n/index.ts';
import { announce } from '../announce.ts';
import { describeError } from '../api/api-error.ts';
import { apiFetch } from '../api/client.ts';
import { queryClient } from '../api/query-client.ts';
import { queryKeys } from '../api/query-keys.ts';
import { beginAppActivity } from '../backend/activities.ts';
import { publicFailureFromEvent } from '../failure/public-failure.ts';
import { cachedTtsLanguagesSupported } from '../languages/language-support.ts';
import { publishLongformActivity } from './longform-activity.ts';
import { announceModelLicenceRequired } from '../models/model-licence.ts';
import { IncompleteTaskStreamError, linesOf, parseSSELine } from '../tasks/event-stream.ts';
import { begunBook, bookName, forgetBegun, isOpenBook, keepBegun, spokenTitles } from './begun-books.ts';
import type { LongformDraft, ProjectMode, RenderChapter } from './draft.ts';
import { putAside, type FinishedBook } from './finished-book.ts';
import { longformSession, updateDraft, type LongformSessionState } from './longform-session.ts';
import { audiobookBody, renderMark, storyBody } from './render-request.ts';
import { parseProgressEvent } from './render-status.ts';

/** Other backends may fill the fields otherwise, or say by `error` why a chapter has failed. */
type RenderEvent = Omit<Unchecked<BookEvent>, 'type'> & {
  readonly type?: BookEvent['type'] | 'error';
  readonly error?: unknown;
};

const patch = (state: Partial<LongformSessionState>): void => longformSession.setState(state);
const countOf = (value: unknown): number => Number(value) || 0;

/** Each event in its order. On every way out the connection is closed, by which the backend stops its work. */
export async function consumeLongformStream(
  response: Response | undefined,
  onEvent: (event: RenderEvent) => void,
): Promise<void> {
  if (!response?.body) throw new Error('no response stream');
  const reader = response.body.getReader();
  try {
    for await (const line of linesOf(reader)) {
      const event = parseSSELine(line);
      // Lines that hold no record are passed over. What onEvent throws ends the loop and goes on
      // to the caller.
      if (isRecord(event)) onEvent(event as RenderEvent);
    }
  } finally {
    // Not awaited, and a failure is swallowed: it must neither hide the error under way nor turn
    // into an unhandled rejection.
    reader.cancel().catch(() => undefined);
  }
}

function chapterOf(event: RenderEvent): RenderChapter {
  const { title, cached, duration_s, duration_ms, reason, error } = event;
  const hasFailed = event.type === 'chapter_error';
  // Number(null) would be 0, a length that nobody measured. NaN is dropped by the filter below, as
  // is the NaN that a missing field gives.
  const lengths = { duration_s: Number(duration_s), duration_ms: duration_ms === null ? NaN : Number(duration_ms) };
  return {
    title: typeof title === 'string' ? title : '',
    status: hasFailed ? 'failed' : cached ? 'cached' : 'done',
    ...Object.fromEntries(Object.entries(lengths).filter(([, length]) => Number.isFinite(length))),
    ...(hasFailed && { error: [reason, error].find((text) => typeof text === 'string') ?? '' }),
  };
}

interface Followed {
  mode: ProjectMode;
  /** The book as it is spoken; null when nobody knows that any more. */
  book: LongformDraft | null;
  onStart: (chapters: number) => void;
  onFinish: (book: FinishedBook) => void;
}

/** Follows one render in the session. */
function followRender({ mode, book, onStart, onFinish }: Followed) {
  // Holds the results only. "rendering" is set just in the copies that showNext makes for the
  // session, so it doesn't end up in the finished book's chapters.
  let chapters: RenderChapter[] = [];
  let hasEnded = false;
  const showNext = (index: number): RenderChapter[] =>
    chapters.map((chapter, at) =>
      at === index && chapter.status === 'pending' ? { ...chapter, status: 'rendering' } : chapter,
    );

  function onEvent(event: RenderEvent): void {
    const now = Date.now();
    switch (event.type) {
      case 'error': {
        announceModelLicenceRequired(event);
        const failure = publicFailureFromEvent(event, 'Render failed');
        // The session gets the full failure before the throw, which closes the connection and ends
        // in the catch of renderLongform.
        patch({ failure });
        throw new Error(failure.reason);
      }
      case 'started': {
        const count = countOf(event.chapters);
        // Titles are taken only when there are as many as the backend has chapters; otherwise they
        // could stand at the wrong ones, and all stay empty.
        const titles = book ? spokenTitles(mode, book) : [];
        chapters = Array.from({ length: count }, (_, at) => ({
          title: (titles.length === count && titles[at]) || '',
          status: 'pending',
        }));
        onStart(count);
        patch({
          stage: 'rendering',
          startedAt: now,
          lastActivityAt: now,
          total: chapters.length,
          chapters: showNext(0),
        });
        break;
      }
      case 'progress': {
        const progress = parseProgressEvent(event, now);
        if (progress) patch({ progress, lastActivityAt: now });
        break;
      }
      case 'chapter':
      case 'chapter_error': {
        // Even a chapter event without a usable index shows that the backend is alive.
        patch({ lastActivityAt: now });
        const { index } = event;
        if (!Number.isInteger(index)) break;
        const at = index as number;
        // with() makes a new array, so the one that the session already holds isn't changed. An
        // index outside the list changes no chapter.
        if (chapters[at]) chapters = chapters.with(at, chapterOf(event));
        // After index 2, three chapters are completed and the fourth is shown as rendering, if it
        // is still pending.
        patch({ completed: at + 1, chapters: showNext(at + 1) });
        break;
      }
      case 'assembling':
        patch({ stage: 'assembling' });
        break;
      case 'stopped':
        // Counts as a proper end, so that renderLongform doesn't take the closed stream for a
        // broken one.
        hasEnded = true;
        patch({ stopped: true });
        break;
      case 'done': {
        const { output, cached_chapters: cached, failed_chapters: failures } = event;
        // Without a path there is no book. The render then hasn't ended, and is reported as broken
        // off once the stream closes.
        if (typeof output !== 'string' || !output) break;
        hasEnded = true;
        // Taken as a list of the failed chapters or as their number.
        const failed = Array.isArray(failures) ? failures.length : countOf(failures);
        // The mark is made of the book that was spoken, not of the draft as it is by now, so
        // changes made during the render show up as outdated.
        onFinish({
          output,
          outputScript: mode === 'audiobook' ? (book?.script ?? '') : '',
          outputMark: book ? renderMark(mode, book) : '',
          outputChapters: chapters,
          outputCachedChapters: countOf(cached),
          outputFailedChapters: failed,
        });
        patch({ failed });
        break;
      }
    }
  }
  // A function, because the flag changes long after this returns.
  return { onEvent, hasEnded: () => hasEnded };
}

let running: AbortController | null = null;

/** Ends when the render has ended in whatever way; how, the session tells. `unfinished` is gone on with. */
export async function renderLongform(mode: ProjectMode, unfinished?: UnfinishedBook): Promise<void> {
  // No await stands between this test and the assignment, so two quick calls can't both get
  // through.
  if (running) return;
  const { signal } = (running = new AbortController());
  const release = beginAppActivity('longform');
  const now = Date.now();
  // Read once: the request, the note of the begun book and the mark all rest on this same draft,
  // whatever is edited later.
  const draft = longformSession.getState().drafts[mode];
  const { title } = unfinished ?? draft;
  const book = unfinished ? begunBook(mode, unfinished) : draft;
  // Another window may open another one meanwhile.
  const isOpen = () => isOpenBook(mode, { title }, book, longformSession.getState().drafts[mode]);
  // Clears what the previous render left behind.
  patch({
    active: mode,
    spoken: mode,
    activeName: bookName(mode, title, book),
    activeIsOpen: isOpen(),
    stage: 'starting',
    completed: 0,
    total: 0,
    failed: 0,
    error: null,
    failure: null,
    chapters: [],
    stopped: false,
    progress: null,
    startedAt: now,
    lastActivityAt: now,
  });
  // Events are handled synchronously, so a book to be put aside waits here until the stream is
  // over.
  let aside: FinishedBook | undefined;
  const render = followRender({
    mode,
    book,
    onStart: (chapters) => {
      // A book that is gone on with isn't noted anew.
      if (!unfinished) keepBegun(mode, draft, chapters);
    },
    onFinish: (finished) => {
      // With failed chapters the note of the begun book is kept.
      if (!finished.outputFailedChapters) forgetBegun(mode, title, finished.outputChapters.length);
      if (isOpen()) {
        updateDraft(mode, finished);
        announce(`${bookName(mode, title, book) || tr(`${mode}.untitled`)}: ${tr('audiobook.ready')}`);
      } else aside = finished;
    },
  });
  try {
    const operation = mode === 'stories' ? 'longform' : 'audiobook';
    // Thrown within the try, so that it is shown like any other error and the lock is freed below.
    if (!unfinished && !cachedTtsLanguagesSupported(queryClient, operation, [draft.language]))
      throw new Error(tr('languagePicker.chooseSupported'));
    const response = unfinished
      ? await apiFetch(audiobookRoutes.resume, { path: { id: unfinished.job_id }, signal })
      : mode === 'stories'
        ? await apiFetch(longformRoutes.render, { json: storyBody(draft), signal })
        : await apiFetch(audiobookRoutes.render, { json: audiobookBody(draft), signal });
    await consumeLongformStream(response, render.onEvent);
    if (!render.hasEnded()) throw new IncompleteTaskStreamError();
  } catch (error) {
    const brokeOff = error instanceof IncompleteTaskStreamError;
    // A connection that breaks behind the last event took nothing along.
    if (!signal.aborted && !render.hasEnded())
      patch({
        error: brokeOff ? tr('audiobook.broke_off', { resume: tr('common.resume') }) : describeError(error),
      });
  }
  // Runs after failures too. Its finally frees the lock even when putting the book aside fails;
  // otherwise no further render could start.
  try {
    if (aside) await putAside(mode, title, book, aside);
  } catch (error) {
    patch({ error: describeError(error) });
  } finally {
    release();
    running = null;
    patch({ active: null, stage: '' });
    void queryClient.invalidateQueries({ queryKey: queryKeys.longformJobs });
  }
}

export function stopLongform(): void {
  if (!running) return;
  // The abort makes the pending request or read fail, and the catch in renderLongform keeps quiet
  // about it because the signal is aborted.
  patch({ stopped: true });
  running.abort();
}

function publishActivity(): void {
  const { active, activeName: title, stage, completed, total, progress } = longformSession.getState();
  if (!active) return publishLongformActivity(null, null);
  // The backend's fraction comes first; without it, 3 of 12 chapters give 25 percent.
  const share = progress?.fraction ?? (total ? completed / total : 0);
  publishLongformActivity(
    { mode: active, title, stage, completed, total, percent: Math.round(share * 100) },
    stopLongform,
  );
}
longformSession.subscribe(publishActivity);
