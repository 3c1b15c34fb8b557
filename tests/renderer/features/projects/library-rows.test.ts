/*
 * Checks the pure functions behind the project library: how records from many sources become one
 * sorted and counted list, and how the making of a finished book is put into words. Each case
 * starts from empty sources or a minimal book and adds only the fields that matter.
 */
import { expect, test } from 'vitest';
import { clock, renderFacts, renderRecipe, speedLabel } from '#page/features/projects/render-recipe.ts';
import { countRows, libraryRows, type LibrarySources } from '#page/features/projects/library-rows.ts';
import { tr } from '#page/i18n/index.ts';
import { blankLongformDraft } from '#page/lib/longform/draft.ts';
import type { FinishedBook } from '#shared/wire/narration.ts';

const nothing: LibrarySources = {
  dubs: [],
  unsavedDub: null,
  books: [],
  voices: [],
  transcripts: [],
  takes: [],
  exports: [],
  renders: [],
  films: [],
};
const rowsOf = (sources: Partial<LibrarySources>) => libraryRows(tr, 'en', { ...nothing, ...sources });
/**
 * Carries no time unless one is passed in, so such books sort behind all dated rows.
 */
const book = (fields: Partial<FinishedBook>): FinishedBook => ({
  job_id: 'b',
  output: 'b.mp3',
  type: 'story',
  ...fields,
});

test('all kinds stand in one list by their age, and only projects count among everything', () => {
  const rows = rowsOf({
    dubs: [
      { id: '1', name: 'In seconds', updated_at: 1_700_000_000 },
      { id: '2', name: 'In milliseconds', updated_at: 1_700_000_000_001 },
      { id: '3', name: 'As text', updated_at: '1700000001' },
      { id: '4', name: 'Unknown' },
    ],
    films: [{ id: 'f', filename: 'Queued.mkv', status: 'done', created_at: 1, finished_at: 4, langs: ['es', 'fr'] }],
    exports: [
      { id: '1', destination_path: String.raw`C:\Films\a b.mp4`, mode: 'video', created_at: 3 },
      { id: '2', destination_path: '/home/film.srt', mode: 'file', created_at: 2 },
      { id: '3', destination_path: '', created_at: 1 },
    ],
    books: [
      {
        id: 'p',
        name: 'Winter',
        mode: 'stories',
        updatedAt: 4,
        draft: { ...blankLongformDraft(), output: 'winter.mp3' },
      },
    ],
    renders: [
      book({ title: 'Tale' }),
      book({ job_id: 'c', type: 'audiobook', title: '' }),
      book({ job_id: 'd', title: '', output: 'winter.mp3' }),
    ],
  });
  // Times are brought to one unit before sorting. The film finished at 4 seconds leads the export
  // of second 3, whereas Winter's 4 are milliseconds and fall behind the export of second 1. The
  // last Winter has no title and takes its name from the project with the same output file.
  expect(rows.map(({ name }) => name)).toEqual([
    'As text',
    'In milliseconds',
    'In seconds',
    'Queued.mkv',
    'a b.mp4',
    'film.srt',
    tr('projects.export'),
    'Winter',
    'Unknown',
    'Tale',
    tr('audiobook.untitled'),
    'Winter',
  ]);
  // Four dubs and the film make 5, the Winter project and two story renders make 3, and with one
  // audiobook that is 9. The three exports are listed but left out of the sum.
  expect(countRows(rows)).toMatchObject({ all: 9, dub: 5, stories: 3, audiobooks: 1, exports: 3, profiles: 0 });
});

test('how a book was made is told as far as it is known', () => {
  // Rounding comes before splitting, so 3599.6 becomes a full hour and not 59:60. Negative values
  // and text that is no number give zero.
  expect([3599.6, 3723, 123, -5, '75', 'no number'].map(clock)).toEqual([
    '1:00:00',
    '1:02:03',
    '2:03',
    '0:00',
    '1:15',
    '0:00',
  ]);
  // Speeds that look alike at two decimals are told as one; otherwise lowest and highest are given
  // in that order, and text is ignored.
  expect([[1, 1.004], [1.25, 0.9, 'fast'], ['fast'], undefined].map(speedLabel)).toEqual([
    '1.00×',
    '0.90–1.25×',
    '',
    '',
  ]);
  // A voice is called by its name or else its id, and entries with neither are skipped. The
  // unknown option must not show up anywhere.
  const summary = {
    voices: [{ name: 'Mara', id: 'm' }, { name: '', id: 'piet' }, {}, 'nobody'],
    engine: 'Pocket',
    format: 'mp3',
    chapter_titles: ['One', 'Two'],
    options: { seed: 4, trim_edges: true, vary_repeats: false, secret: 'x' },
  };
  expect(renderRecipe(book({ summary, duration_s: 62 }))).toBe('Mara, piet · Pocket · 1:02');
  expect(renderRecipe(book({ duration_s: 0 }))).toBe('');
  expect(renderFacts(tr, book({}))).toBeNull();
  expect(renderFacts(tr, book({ summary }))).toEqual([
    ['projects.render_voice', 'Mara, piet'],
    ['projects.render_engine', 'Pocket'],
    ['projects.render_format', 'MP3'],
    ['projects.render_size_label', tr('projects.render_size', { chapters: 2, lines: 0, words: 0 })],
    ['projects.render_settings', 'Seed 4 · Trim silence on · Vary repeated lines off'],
  ]);
});
