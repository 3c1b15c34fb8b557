/*
 * Shows the projects page alone, with films and finished audiobooks in equal number, and answers
 * its requests from memory.
 */
import { createRoot } from 'react-dom/client';
import { ProjectsPage } from '#page/features/projects/projects-page.tsx';
import { barePage } from '../bare-page.tsx';

/** Half of as many as the address says after its "?"; the others are finished books. */
const numbers = Array.from({ length: Number(location.search.slice(1)) / 2 }, (_, at) => at);
/**
 * Each is a second newer than the one before, and film and book of the same number share their
 * time.
 */
const projects = numbers.map((at) => ({ id: `film-${at}`, name: `Film number ${at}`, updated_at: 1_700_000_000 + at }));
const jobs = numbers.map((at) => ({
  job_id: `book-${at}`,
  title: `Book number ${at}`,
  output: `books/${at}.m4b`,
  type: 'audiobook',
  created_at: 1_700_000_000 + at,
  chapters: 12,
  duration_s: 36_000,
  summary: { voices: [{ id: 'v', name: 'Mara' }], speeds: [1], engine: 'Pocket', language: 'en', format: 'm4b' },
}));

window.fetch = (input) => {
  const { pathname } = new URL(input instanceof Request ? input.url : input, location.href);
  if (pathname === '/api/projects') return Promise.resolve(Response.json(projects));
  // Jobs come wrapped in an object, projects as a bare list; other paths get an empty list.
  return Promise.resolve(Response.json(pathname === '/api/longform/jobs' ? { jobs } : []));
};

createRoot(document.getElementById('root')!).render(barePage(ProjectsPage));
