/*
 * Checks the figures shown during a render, computed from the backend's events, the chapters and a
 * fixed clock, so that no result depends on the real time.
 */
import { expect, test } from 'vitest';
import type { RenderChapter } from '#page/lib/longform/draft.ts';
import { parseProgressEvent, renderStatus } from '#page/lib/longform/render-status.ts';

const NOW = 1_000_000_000;
const before = (seconds: number) => NOW - seconds * 1000;

test('the backend’s own figures count; without them the chapters so far do', () => {
  const statuses = ['done', 'done', 'done', 'done', 'pending', 'pending', 'pending', 'pending', 'pending', 'pending'];
  const chapters = statuses.map((status) => ({ title: '', status }) as RenderChapter);
  const render = {
    stage: 'rendering' as const,
    chapters,
    startedAt: before(200),
    lastActivityAt: before(30),
    now: NOW,
  };
  // Four of ten chapters in 200 s make 40 %, so the whole takes 500 s and 300 s are left.
  expect(renderStatus({ ...render, progress: null })).toMatchObject({ percent: 40, elapsedS: 200, etaS: 300 });
  const progress = parseProgressEvent({ fraction: '0.25', eta_s: 50, rtf: 0.5 }, before(30));
  // The 50 s were told 30 s ago, so 20 s remain.
  expect(renderStatus({ ...render, progress })).toMatchObject({ percent: 25, etaS: 20, rtf: 0.5, stalledForS: null });
  const silent = { title: '', status: 'cached' } as RenderChapter;
  // A chapter from the cache says nothing about the pace.
  expect(renderStatus({ ...render, chapters: [silent], progress: null }).etaS).toBeNull();
});

// The patience grows with chunk_s: at 30 it ends between 179 and 181 s, and a short chunk of 10
// still gets at least 119 s. Without the figure it ends between 599 and 700 s.
test.each([
  [{}, 700, 700],
  [{}, 599, null],
  [{ chunk_s: 30 }, 181, 181],
  [{ chunk_s: 30 }, 179, null],
  [{ chunk_s: 10 }, 119, null],
])('after an event of %j and %i s of silence', (more, silence, stalledForS) => {
  const progress = parseProgressEvent({ fraction: 1.4, eta_s: -5, ...more }, before(silence));
  expect(progress).toMatchObject({ fraction: 1, etaS: null });
  const render = { chapters: [], progress, startedAt: null, lastActivityAt: before(silence), now: NOW };
  expect(renderStatus({ ...render, stage: 'rendering' }).stalledForS).toBe(stalledForS);
  // The same silence while assembling isn't a stall.
  expect(renderStatus({ ...render, stage: 'assembling' }).stalledForS).toBeNull();
});

test('an event without a share tells nothing', () => {
  // Number('') is 0, so a plain conversion would report a share of nothing.
  expect(parseProgressEvent({ fraction: '' }, NOW)).toBeNull();
});
