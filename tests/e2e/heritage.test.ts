/*
 * Starts the application on folders laid out with data from earlier use, and checks that the
 * service, the projects, the drafts and the settings come through. One application and one page
 * serve all tests, which move between views by the address. They run in order and leave their
 * changes behind: the first compares the service's answers before the others import or speak
 * anything, and the last looks at the page's storage after all that work.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { startApp, type App } from '#tests/support/app.ts';
import { layOutHeritage, readHeritage } from '#tests/support/heritage.ts';

const SPEECH = join(import.meta.dirname, '../../dist/speech/index.js');

let app: App;
let page: Page;
// Nothing may ask the service before the page calls it ready, since the first test fetches from
// its port directly.
beforeAll(async () => {
  app = await startApp({
    env: { KESTRANE_BACKEND_CMD: JSON.stringify([process.execPath, SPEECH]) },
    layOut: layOutHeritage,
  });
  page = await app.page();
  await page.getByRole('button', { name: 'Local: Ready' }).waitFor();
});

const open = (address: string) => page.evaluate((to) => void (location.hash = to), address);
/**
 * exact counts only for names given as text; Playwright ignores it for a regular expression, which
 * needs its own anchors.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const field = (name: string) => page.getByRole('textbox', { name, exact: true });

/** JSON and texts as they are; of sounds, films and pictures their kind and size. */
async function answerTo(path: string): Promise<unknown> {
  const answer = await fetch(`http://127.0.0.1:${app.port}${path}`);
  const type = answer.headers.get('content-type')!;
  if (type.startsWith('application/json')) return answer.json();
  // The pattern means a type that begins with text, or one that has subrip anywhere, so
  // application/x-subrip is read as text too.
  if (/^text|subrip/.test(type)) return answer.text();
  return `${type}, ${(await answer.bytes()).length} bytes`;
}

test('the speech service tells of everything what it told before, and hands out every file', async () => {
  const before = await readHeritage<Record<string, unknown>>('answers.json');
  const paths = Object.keys(before);
  // All paths are asked at once. Promise.all keeps their order, so the answer at one index belongs
  // to the path at the same index.
  const answers = await Promise.all(paths.map(answerTo));
  // Objects may have gained fields since, but a field that is missing or has another value fails,
  // and so does a list of another length.
  expect(Object.fromEntries(paths.map((path, at) => [path, answers[at]]))).toMatchObject(before);
});

test('a dub and one from a bundle are up to date in both languages, and only what changes is spoken anew', async () => {
  const lines = page
    .getByRole('main')
    .getByRole('listitem')
    .filter({ has: page.getByRole('checkbox') });
  // Compares the whole list at once, so a line too many or in the wrong place fails as well. The
  // count below is fixed at 3, so callers have to give three patterns.
  const upToDate = async (...texts: RegExp[]) => {
    await expect.poll(() => lines.allTextContents()).toEqual(texts.map((text) => expect.stringMatching(text)));
    await page.getByText('Up to date. Lines: 3').waitFor();
  };
  const inSpanish = () =>
    upToDate(/Speaker 1 · Auto.*Hello\..*Hola\./, /Speaker 2 · Auto.*Good.*Bueno/, /Mara Ellison.*night\..*Noches\./);
  const inFrench = async () => {
    await button('Target language: Spanish').last().click();
    await page.getByRole('option', { name: 'French' }).click();
    await upToDate(/Salut\./, /Bon/, /Nuit\./);
  };

  await open('#/dub');
  await inSpanish();
  await button(/Mara Ellison$/).click();
  await expect.poll(() => page.getByRole('spinbutton', { name: 'Volume' }).inputValue()).toBe('0.8');
  expect(await field('How to say it').inputValue()).toBe('warmly');

  await open('#/projects');
  await button('Save bundle harbour.mp4').waitFor();
  // The note above has to be there first, since count does not wait and would also be 0 on a page
  // that is still loading.
  expect(await page.getByText('Changed since it was saved').count()).toBe(0);
  await button('Continue on another device').click();
  await page.getByRole('checkbox', { name: 'Import the voices too' }).click();
  await page.locator('input[accept*=odproject]').setInputFiles(join(app.folders.root, 'harbour.odproject'));
  await page.getByText('Imported · harbour.mp4').waitFor();
  await page.keyboard.press('Escape');
  // Since the import two projects bear this name, so the place in the list decides which one
  // opens.
  await button('harbour.mp4').first().click();
  await inSpanish();
  await inFrench();

  await open('#/projects');
  // To look at another language was no change: nothing would be lost.
  await button('harbour.mp4').last().click();
  await inSpanish();
  await inFrench();
  await button('Salut.').click();
  await page.keyboard.type(' Toi.');
  // The 1 in the name is part of the check: the edit marks only its own line as changed, and the
  // other two keep their speech.
  await button('Regenerate changed lines (1)').click();
  await upToDate(/Salut\. Toi\./, /Bon/, /Nuit\./);
});

test('a story, a book, a workflow’s result and a transcript open with all that was made', async () => {
  // A locator is looked up anew at each use, so this one serves the story and then the audiobook.
  const ready = page.getByRole('region', { name: 'Ready' });
  // Passes once the position has reached the given time, which needs a sound that really plays.
  const plays = async (seconds: RegExp) => {
    await ready.getByRole('button', { name: 'Play' }).click();
    await ready.getByText(seconds).waitFor();
  };
  await open('#/projects');
  for (const made of ['The Keeper, Mara Ellison · 1.00–1.10×', 'The Keeper, Henning · 1.00×', 'pier.mp4Dub · Spanish'])
    await page.getByText(made).waitFor();
  await button('The lamp').click();
  await button('Tone and speed: 1.10×').waitFor();
  // allTextContents does not wait, so the button awaited above is what tells that the story has
  // opened.
  const cast = await page.getByRole('button', { name: /^(Speaker|Voice): / }).allTextContents();
  expect(cast).toEqual(['Ida', 'The Keeper', 'Henning', 'Mara Ellison']);
  await page.locator('summary', { hasText: 'Cover and details' }).click();
  expect(await field('Author').inputValue()).toBe('Ida Brandt');
  await plays(/^0:01 \//);
  await open('#/audiobook');
  // Without the m flag, ^ and $ stand for the start and end of the whole script, and [^]* spans
  // the lines between them.
  await expect.poll(() => field('Script').inputValue()).toMatch(/^# The pier\nHello\.[^]*The boat came in\.$/);
  await plays(/^0:01 \//);

  await open('#/workflows');
  await button('Run').click();
  const result = page.getByRole('complementary', { name: 'Export' });
  await result.getByText('1 of 1 ready').waitFor();
  const file = join(app.folders.home, 'one.wav');
  // The answer is laid ready before the click that opens the dialog.
  await app.answerDialogs(file);
  await result.getByRole('button', { name: 'Export' }).click();
  // A file that is missing counts as length 0, and one half written as too short, so both are
  // simply polled again until the size is exact.
  await expect.poll(async () => (await readFile(file).catch(() => '')).length).toBe(32_354);

  await open('#/transcriptions');
  await button('Lines with times').click();
  await page.getByRole('article').getByText('Speaker 2').waitFor();
});

test('unsaved work waits where it was left', async () => {
  // Polls, because a field may be on the page before its draft has been filled in.
  const holds = (name: string, text: string) => expect.poll(() => field(name).inputValue()).toBe(text);
  await open('#/clone');
  await holds('Script', 'The ferry leaves at six.');
  await holds('Name', 'The Ferryman');
  await page.getByRole('region', { name: 'Voice sample' }).getByText('ferryman.wav').waitFor();
  const library = page.getByRole('complementary', { name: 'Voice', exact: true });
  await library.getByRole('group', { name: 'Mara Ellison' }).getByRole('button', { name: 'Edit voice' }).click();
  const editor = page.getByRole('complementary', { name: 'Edit voice' });
  await expect.poll(() => editor.getByRole('textbox', { name: 'Delivery' }).inputValue()).toBe('low pitch, whisper');
  await open('#/design');
  await holds('Describe the voice', 'A young man');
  await open('#/calls');
  await holds('Phone number', '+44 1632 960777');
  await holds('What should be done?', 'Ask when the ferry leaves.');
});

test('what was chosen for the interface still counts, and nothing else that the page had kept was lost meanwhile', async () => {
  // Two of these are read from the document, where they show as applied, and two are asked of the
  // application itself.
  const chosen = await page.evaluate(async () => ({
    theme: document.documentElement.dataset['themeId'],
    scale: document.documentElement.style.fontSize,
    shortcut: (await window.ondrelle.capture.getShortcut()).accelerator,
    channel: (await window.ondrelle.updates.getState()).channel,
  }));
  expect(chosen).toEqual({ theme: 'hearth', scale: '110%', shortcut: 'Control+Alt+D', channel: 'beta' });

  // Each write has a number in the journal, so that one grows.
  const valuesOf = (texts: Iterable<[string, string]>) => {
    // Values that begin with a bracket or brace are parsed, so {"a":1,"b":2} equals {"b":2,"a":1}.
    // Others, such as a plain word, are compared as text.
    const kept = [...texts].filter(([key]) => key !== 'ondrelle.journal');
    return Object.fromEntries(
      kept.map(([key, text]) => [key, /^[[{]/.test(text) ? (JSON.parse(text) as unknown) : text]),
    );
  };
  const { texts } = await readHeritage<{ texts: Record<string, string> }>('page.json');
  const now = await page.evaluate(() => Object.entries(localStorage) as [string, string][]);
  // Keys that were added meanwhile are allowed; a kept key that is gone or changed is not.
  expect(valuesOf(now)).toMatchObject(valuesOf(Object.entries(texts)));
});
