/*
 * Shows the stories page alone with a draft of as many lines as asked for. The draft is written
 * and `fetch` replaced before the first render, so the page finds both in place.
 */
import { createRoot } from 'react-dom/client';
import { StoriesPage } from '#page/features/longform/longform-page.tsx';
import { editLongform } from '#page/lib/longform/longform-session.ts';
import { barePage } from '../bare-page.tsx';

/** As many lines as the address says. */
const count = Number(new URLSearchParams(location.search).get('lines'));
editLongform('stories', {
  lines: Array.from({ length: count }, (_, at) => ({
    id: `line-${at}`,
    text: `Line ${at}: the lamp was still burning when we reached the pier, though nobody had lived there for years.`,
    character: '',
    profileId: null,
  })),
});
const answers: Record<string, object> = {
  '/api/engines': { tts: { active: 'dedirarur', backends: [{ id: 'dedirarur', available: true }] } },
  '/api/profiles': [],
};
window.fetch = (input) => {
  const { pathname } = new URL(input instanceof Request ? input.url : input, location.href);
  // A path outside the table gets an empty object with status 404.
  return Promise.resolve(Response.json(answers[pathname] ?? {}, { status: pathname in answers ? 200 : 404 }));
};

createRoot(document.getElementById('root')!).render(barePage(StoriesPage));
