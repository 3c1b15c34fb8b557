/*
 * Shows the dub page alone, with a made-up film whose size comes from the address. The session is
 * filled and `fetch` replaced before the first render, so the page starts with its lines and never
 * reaches a backend through `fetch`. `jumpTo` on `window` selects a line by its index.
 */
import { createRoot } from 'react-dom/client';
import { selectLine } from '#page/features/dubbing/view/shown-lines.ts';
import { DubPage } from '#page/features/dubbing/page/dub-page.tsx';
import { dubSession } from '#page/lib/dubbing/dub-session.ts';
import { barePage } from '../bare-page.tsx';

const query = new URLSearchParams(location.search);
/** As many lines as the address says, over a film of so many seconds if it says that, too. */
const total = Number(query.get('lines'));
const film = Number(query.get('film')) || total * 4;
/** Every tenth line is a long one. */
const place = (at: number, part = 0) => {
  const [from, to] = [at, at + 1].map((one) => one + 3 * Math.floor((one + 4) / 10)) as [number, number];
  return Number((((from + part * (to - from)) * film) / (total * 1.3 + 3)).toFixed(3));
};
/**
 * A line fills four fifths of its place, which leaves a gap before the next.
 */
const times = Array.from({ length: total }, (_, at) => ({ start: place(at), end: place(at, 0.8) }));
const text = 'For forty years he climbed these stairs, every single evening.';
dubSession.setState({
  jobId: 'film',
  inputType: 'audio',
  phase: 'editing',
  target: 'English',
  duration: film,
  segments: Array.from({ length: total }, (_, at) => ({
    id: `line-${at}`,
    ...times[at]!,
    source: 'Vierzig Jahre lang ist er jeden Abend diese Treppe hinaufgestiegen.',
    words: { en: { text: `${at}. ${text}` } },
    speaker_id: `Speaker ${(at % 3) + 1}`,
  })),
});
const heard = { onsets: times.map(({ start }) => start), peaks: Array.from({ length: 4000 }, (_, at) => (at % 9) / 9) };
window.fetch = (request) =>
  Promise.resolve(
    typeof request === 'string' && request.includes('/dub/onsets/')
      ? Response.json(heard)
      : Response.json({ detail: 'Not Found' }, { status: 404 }),
  );
Object.assign(window, { jumpTo: (at: number) => selectLine(`line-${at}`) });

createRoot(document.getElementById('root')!).render(barePage(DubPage));
