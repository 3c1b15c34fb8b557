/*
 * Shows the gallery page alone with made-up voices, answering its requests from memory.
 */
import { createRoot } from 'react-dom/client';
import { GalleryPage } from '#page/features/gallery/gallery-page.tsx';
import { barePage } from '../bare-page.tsx';

/** As many voices as the address says. */
const total = Number(new URLSearchParams(location.search).get('voices'));
const items = Array.from({ length: total }, (_, at) => ({
  id: `voice-${at}`,
  name: `Voice number ${at}`,
  instruct: 'female, middle-aged, moderate pitch, british accent',
}));

window.fetch = (input) => {
  const { pathname } = new URL(input instanceof Request ? input.url : input, location.href);
  // The whole list goes out at once, whatever part the query asks for.
  if (pathname === '/api/archetypes') return Promise.resolve(Response.json({ items, offset: 0, total }));
  // Any other request gets an empty list.
  return Promise.resolve(Response.json([]));
};

createRoot(document.getElementById('root')!).render(barePage(GalleryPage));
