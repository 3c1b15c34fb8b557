/*
 * Fills local storage with one long transcription and one short note, and then draws the page over
 * them. Storage and `fetch` have to be ready before the render in the last line.
 */
import { createRoot } from 'react-dom/client';
import { TranscriptionsPage } from '#page/features/transcriptions/transcriptions-page.tsx';
import { barePage } from '../bare-page.tsx';

/** Speech of as many minutes as the address says, and a note beside it. */
const minutes = Number(new URLSearchParams(location.search).get('minutes'));
const text = 'For forty years he climbed these stairs, every single evening.';
/**
 * Fifteen segments a minute, each three seconds long with a second between: 2 minutes give 30, the
 * last from 116 to 119. The speaker changes after every four, so 0 to 3 are Speaker 0 and 4 to 7
 * Speaker 1.
 */
const segments = Array.from({ length: minutes * 15 }, (_, at) => ({
  start: at * 4,
  end: at * 4 + 3,
  text,
  speaker: `Speaker ${(at >> 2) % 2}`,
}));
const entry = { language: 'en', timestamp: '2026-12-31T09:42:00.000Z', duration_s: minutes * 60 };
const speech = { ...entry, id: 1, text: segments.map((segment) => segment.text).join(' '), segments };
const note = { ...entry, id: 2, text: 'Buy lamp oil.', segments: [] };
localStorage.setItem('kstr_transcriptions', JSON.stringify([note, speech]));
window.fetch = () => Promise.resolve(Response.json({ detail: 'Not Found' }, { status: 404 }));

createRoot(document.getElementById('root')!).render(barePage(TranscriptionsPage));
