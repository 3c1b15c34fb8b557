import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { PronunciationSettings } from '#page/features/settings/pronunciation/pronunciation-settings.tsx';
import { queryClient } from '#page/lib/api/query-client.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

beforeEach(() => queryClient.clear());
afterEach(() => vi.unstubAllGlobals());

test('words are taught, tested while somebody types, and replaced by a file only when that was said', async () => {
  let words: { id: string; term: string }[] = [];
  const sent: unknown[] = [];
  const tested: unknown[] = [];
  const noted = (answer: object) => async (request: Request) => {
    sent.push(await request.json());
    return { body: answer };
  };
  answerRequests({
    'GET /pronunciation': () => ({ body: words }),
    'GET /profiles': { body: [] },
    async 'POST /pronunciation'(request) {
      const word = (await request.json()) as { term: string };
      sent.push(word);
      words = [...words.filter(({ term }) => term !== word.term), { id: String(sent.length), ...word }];
      return { body: {} };
    },
    async 'POST /pronunciation/test'(request) {
      tested.push(await request.json());
      return { body: { changed: true, substituted: 'A jiff' } };
    },
    'POST /pronunciation/import': noted({ imported: 2 }),
  });
  await showStudio({ pages: { '/': () => null }, frame: PronunciationSettings });
  const choose = (content: string) => {
    const chooser = document.querySelector('input[type=file]') as HTMLInputElement;
    return userEvent.upload(chooser, new File([content], 'words.json'));
  };
  const answer = (name: string) => page.getByRole('button', { name, exact: true }).click();

  await choose('{"entries": 1}');
  await expect.element(page.getByText('This file could not be imported')).toBeVisible();
  await choose('[{"term": "a"}]');
  await expect.element(page.getByText('2 words imported')).toBeVisible();
  expect(sent.splice(0)).toEqual([{ entries: [{ term: 'a' }], replace: false }]);

  const language = page.getByRole('textbox', { name: /^Language code/ });
  await language.fill('en');
  await userEvent.keyboard('{Enter}');
  await page.getByRole('textbox', { name: 'Word', exact: true }).fill(' GIF ');
  await page.getByRole('textbox', { name: 'Say it like' }).fill('jiff');
  await language.click();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('heading', { name: 'GIF' })).toBeVisible();
  expect(sent.splice(0)).toEqual([
    { term: 'GIF', replacement: 'jiff', type: 'respelling', language: 'en', enabled: true },
  ]);
  await expect.element(language).toHaveValue('');
  await expect.element(language).toHaveFocus();

  // Taught anew, the word can have its first sound again.
  await page.getByRole('textbox', { name: 'Word', exact: true }).fill('GIF');
  await page.getByRole('textbox', { name: 'Say it like' }).fill('ghif');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('Until now, “GIF” was said like “jiff”.')).toBeVisible();
  await answer('Undo');
  await expect.element(page.getByText('Until now')).not.toBeInTheDocument();
  expect(sent.splice(0)).toMatchObject([{ replacement: 'ghif' }, { replacement: 'jiff', language: 'en' }]);

  await page.getByRole('textbox', { name: 'Test a sentence' }).fill('A GIF');
  await expect.element(page.getByText('A jiff')).toBeVisible();
  expect(tested).toEqual([{ text: 'A GIF' }]);

  for (const [name, replace] of [
    ['Cancel', undefined],
    ['No', false],
    ['Yes', true],
  ] as const) {
    await choose('{"entries": []}');
    await expect.element(page.getByText('You already have 1 word.')).toBeVisible();
    expect(sent).toEqual([]);
    await answer(name);
    await expect.element(page.getByText('You already have 1 word.')).not.toBeInTheDocument();
    expect(sent.splice(0)).toEqual(replace === undefined ? [] : [{ entries: [], replace }]);
  }
});

test('a word that goes hands the focus to the next one, and a failure shows at the word that it is about', async () => {
  let words = ['one', 'two', 'three'].map((term) => ({
    id: term,
    term,
    replacement: 'x',
    language: '*',
    enabled: true,
  }));
  answerRequests({
    'GET /pronunciation': () => ({ body: words }),
    'GET /profiles': { body: [] },
    'PUT /pronunciation/one': { status: 422, body: { detail: 'Not this one' } },
    'DELETE /pronunciation/two'() {
      words = words.filter(({ id }) => id !== 'two');
      return { body: {} };
    },
  });
  await showStudio({ pages: { '/': () => null }, frame: PronunciationSettings });
  const enable = page.getByRole('switch', { name: 'Use “one”' });
  await enable.click();
  const failure = page.getByRole('alert');
  await expect.element(failure).toHaveTextContent('Not this one');
  await expect.element(enable).toHaveFocus();
  const second = page.getByRole('heading', { name: 'two' });
  expect(failure.element().getBoundingClientRect().bottom).toBeLessThan(second.element().getBoundingClientRect().top);

  page.getByRole('button', { name: 'Remove “two”' }).element().focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('heading', { name: 'three' })).toHaveFocus();
});
