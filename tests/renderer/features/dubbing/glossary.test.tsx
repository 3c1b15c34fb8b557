/*
 * Takes the glossary panel of the dub page through adding, changing and deleting a term, with the
 * requests answered from a list kept in the test. The answers change that list as a backend would,
 * so whatever the panel reads again agrees with what it sent. The first attempt to add is refused,
 * to see that the typed words survive it. The steps build on one another: the term added in the
 * middle is the one that remains at the end.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { DubPage } from '#page/features/dubbing/page/dub-page.tsx';
import { tr } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { toast } from '#page/lib/toast.ts';
import { linesOf } from '#tests/support/page/dub-backend.ts';
import { openDub } from '#tests/support/page/dubbing.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

afterEach(() => vi.unstubAllGlobals());

const button = (name: string) => page.getByRole('button', { name, exact: true });

test('terms are added, changed and taken away, and a word that could not be kept stays in its field', async () => {
  // The query client is shared through its module, so terms cached earlier could show in place of
  // the ones below.
  queryClient.clear();
  const failures = vi.spyOn(toast, 'error');
  let terms = [
    { id: 'a', source: 'keeper', target: 'guardián', note: '', auto: true },
    // Of no concern to the language that shows.
    { id: 'c', source: 'keeper', target: 'gardien', note: '', auto: true, target_lang: 'fr' },
  ];
  // Read anew with each POST, so the test can let the second attempt through.
  let refusing = true;
  openDub(linesOf('The keeper'), { target: 'Spanish' });
  answerRequests({
    'GET /profiles': { body: [] },
    'GET /glossary/job': () => ({ body: terms }),
    'POST /glossary/job': async (request) => {
      if (refusing) return { status: 409, body: { detail: 'Not now' } };
      const added = {
        id: 'b',
        auto: false,
        ...((await request.json()) as { source: string; target: string; note: string }),
      };
      terms = [...terms, added];
      return { body: added };
    },
    'PUT /glossary/job/a': async (request) => {
      // A changed term is no longer an automatic one, while the fields that the request leaves out
      // stay as they were.
      const changed = { ...terms[0]!, auto: false, ...((await request.json()) as object) };
      terms = [changed, ...terms.slice(1)];
      return { body: changed };
    },
    'DELETE /glossary/job/a': () => {
      terms = terms.slice(1);
      return { body: {} };
    },
  });
  await showStudio({ pages: { '/dub': DubPage } });
  await button(tr('dub.glossary_label')).click();
  const panel = page.getByRole('region', { name: tr('glossary.title') });
  await expect.element(panel.getByText(tr('glossary.auto_badge'), { exact: true })).toBeVisible();
  // Two terms are in the list, but the one with target_lang fr isn't counted for Spanish; a term
  // without target_lang is.
  await expect.element(button(tr('dub.glossary_terms', { count: 1 }))).toBeVisible();

  const source = panel.getByRole('textbox', { name: tr('glossary.source') });
  await source.click();
  // The first Enter comes while the target holds just two spaces and should send nothing. Once
  // they are deleted and farol is typed, the second Enter sends the term, so one refusal is
  // expected, not two.
  await userEvent.keyboard('lamp{Tab}  {Enter}{Backspace}{Backspace}farol{Enter}');
  await expect.poll(() => failures.mock.calls).toEqual([[tr('glossary.add_error', { message: 'Not now' })]]);
  await expect.element(source).toHaveValue('lamp');
  refusing = false;
  await button(tr('glossary.add_term')).click();
  await expect.element(panel.getByText('farol')).toBeVisible();
  // After success the source is empty and has the focus again, ready for the next term.
  await expect.element(source).toHaveValue('');
  await expect.element(source).toHaveFocus();

  // The first term is the one with id a, the one that the PUT and DELETE answers are for.
  await panel
    .getByRole('button', { name: tr('clone.edit') })
    .first()
    .click();
  await userEvent.keyboard('{Tab}torrero{Enter}');
  await expect.element(panel.getByText('torrero')).toBeVisible();
  await panel
    .getByRole('button', { name: tr('common.delete') })
    .first()
    .click();
  await expect.element(panel.getByText('torrero')).not.toBeInTheDocument();
  // Of a and b just b is left, and it counts although it names no target_lang.
  await expect.element(button(tr('dub.glossary_terms', { count: 1 }))).toBeVisible();

  // One tool at a time.
  await button(tr('dub.paste_translation_btn')).click();
  await expect.element(panel).not.toBeInTheDocument();
});
