/*
 * Follows a project that arrives as a bundle: first the check that turns its draft into one of our
 * own, then the panel that uploads a file and stores the result. The panel writes to the real
 * project library, whose entries are counted after each import. The import route answers with a
 * variable that the test exchanges between uploads.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { afterEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { page, userEvent } from 'vitest/browser';
import { importedLongformDraft } from '#page/features/projects/bundle-requests.ts';
import { ProjectHandoff } from '#page/features/projects/project-handoff.tsx';
import { tr } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { projectLibrary } from '#page/lib/longform/project-library.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import type { UnpackedProject } from '#shared/wire/projects.ts';

// Stored projects outlast a test, and the exact counts below need an empty library.
afterEach(async () => {
  vi.unstubAllGlobals();
  await projectLibrary.clear();
});

const line = { id: '1', text: 'Hello', profileId: null, character: 'n' };
/**
 * The foreign project id is there to be dropped: keeping it could tie the import to a project that
 * is not its own.
 */
const draft = (fields: object = {}) => ({ script: '', lines: [line], cast: [], projectId: 'theirs', ...fields });
const unpacked = (fields: object = {}): UnpackedProject => ({
  kind: 'stories',
  title: 'Tale',
  project: { draft: draft(fields) },
});

test('a document from elsewhere is taken whole or not at all, and nothing unknown comes along', () => {
  const taken = importedLongformDraft(
    unpacked({ globalSpeed: 2, unknown: 1, overrides: { seed: 4 }, loudness: 'acx' }),
  );
  // Fields that the bundle leaves out, such as the language, are filled with defaults, and so are
  // the missing overrides.
  expect(taken).toMatchObject({ projectId: null, globalSpeed: 2, loudness: 'acx', lines: [line], language: 'Auto' });
  expect(taken.overrides).toMatchObject({ seed: 4, emoText: '' });
  expect(taken).not.toHaveProperty('unknown');
  // Each entry spoils a single thing in an otherwise sound draft, such as a line id used twice or
  // a number in place of a yes or no.
  const unsound: object[] = [
    { lines: [{ ...line, speed: 4.01 }] },
    { lines: [line, line] },
    { cast: [{ id: 'a' }] },
    { script: null },
    { overrides: { seed: Number.NaN } },
    { overrides: { trimEdges: 1 } },
    { outputCachedChapters: 1.5 },
    { format: 'wav' },
    { voiceCast: { Ida: 4 } },
  ];
  // The second argument names the failing case. NaN appears there as null, since JSON has no word
  // for it.
  for (const fields of unsound)
    expect(() => importedLongformDraft(unpacked(fields)), JSON.stringify(fields)).toThrow(tr('mobile.handoff.invalid'));
  expect(() => importedLongformDraft({ ...unpacked(), title: ' ' })).toThrow(tr('mobile.handoff.invalid'));
});

test('what a bundle holds becomes a new project each time, and a refused one none', async () => {
  // Looked up at each import, so a new assignment takes effect with the next upload.
  let answer: object = { body: { ...unpacked(), left_voices: ['Ida'] } };
  const made = answerRequests({
    'GET /project-bundles': { body: [{ id: 'x', title: 'Own', incoming: false }] },
    'POST /project-bundles/import': () => answer,
  });
  await render(
    <QueryClientProvider client={queryClient}>
      <ProjectHandoff selected={null} locked={false} packing={false} onPack={() => {}} />
    </QueryClientProvider>,
  );
  await page.getByRole('button', { name: tr('mobile.handoff.title') }).click();
  await expect.element(page.getByText('Own')).not.toBeInTheDocument();
  await expect.element(page.getByText(tr('mobile.handoff.inbox'))).not.toBeInTheDocument();
  await expect.element(page.getByText(tr('mobile.handoff.choose'))).toBeVisible();
  // The file's content does not matter, as the answer comes from the variable above.
  const choose = () =>
    userEvent.upload(document.querySelector<HTMLElement>('input[type=file]')!, new File(['x'], 'a.odproject'));
  await choose();
  await expect.element(page.getByText(`${tr('mobile.handoff.imported')} · Tale`)).toBeVisible();
  // Whose voices have stayed behind is told; with them it takes the place of the one without.
  await expect.element(page.getByText(tr('mobile.handoff.left_voices', { names: 'Ida' }))).toBeVisible();
  answer = { body: unpacked() };
  // Imports the same file again with permission for the voices, without another upload.
  await page.getByRole('button', { name: tr('mobile.handoff.permission') }).click();
  await expect.element(page.getByText(/Ida/)).not.toBeInTheDocument();
  // Still one: the import with voices has replaced the first, not joined it.
  await expect.poll(async () => (await projectLibrary.list()).length).toBe(1);
  await page.getByRole('checkbox').click();
  await choose();
  // Counts distinct ids, so the same bundle taken twice must have become two projects.
  await expect.poll(async () => new Set((await projectLibrary.list()).map(({ id }) => id)).size).toBe(2);
  const imports = made.filter((request) => request.startsWith('POST'));
  // The value after the equals sign tells whether voices were allowed: not at first, then by the
  // button, then by the ticked box.
  expect(imports.map((request) => request.split('=')[1])).toEqual(['false', 'true', 'true']);
  answer = { status: 422, body: { detail: 'Damaged' } };
  await choose();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Damaged');
  // The refused bundle has added nothing to the two that were there.
  expect(await projectLibrary.list()).toHaveLength(2);
  // The backend may have saved a dub without telling its name.
  answer = { body: { kind: 'dub', title: 'Film' } };
  // An answer that does not say which dub was saved is reported as invalid and not as a success.
  await choose();
  await expect.element(page.getByRole('alert')).toHaveTextContent(tr('mobile.errors.invalid_response'));
});
