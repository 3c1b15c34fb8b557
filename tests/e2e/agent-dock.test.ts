/*
 * Drives one application window through work that it hands to agents, with the tests sharing the
 * app and its page in the order they are written. Words such as #hang or #crash in a request
 * decide how the agent behaves, so a test can hold it, break it or let it finish. Requests go in
 * through the window, or through post straight to the service's port where no window is needed. A
 * test should leave the page usable for the one after it.
 */
import { delimiter, join } from 'node:path';
import type { Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { startApp, type App } from '#tests/support/app.ts';
import { makeFilm } from '#tests/support/film.ts';
import { speechControl } from '#tests/support/speech-control.ts';

const STAND_INS = join(import.meta.dirname, '../support/agents/bin');
const SPEECH = join(import.meta.dirname, '../../dist/speech/index.js');

let app: App;
let page: Page;
beforeAll(async () => {
  // STAND_INS comes first in PATH, so its commands are found before any of the same name that the
  // computer has. The rest of PATH stays for the other programs.
  app = await startApp({
    env: {
      PATH: [STAND_INS, process.env['PATH']].join(delimiter),
      KESTRANE_BACKEND_CMD: JSON.stringify([process.execPath, SPEECH]),
      KESTRANE_SPEECH_CONTROL: speechControl(),
    },
  });
  page = await app.page();
});

/**
 * With a string the whole name has to match, so 'Good morning.' does not find '[codex] Good
 * morning.'. For a regular expression Playwright ignores exact.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const dock = (name: string) => page.getByRole('region', { name });

/**
 * A form goes out without a content type, since fetch has to write that header itself with the
 * boundary of the parts. Other bodies are sent as JSON.
 */
const post = (path: string, body: Record<string, unknown> | FormData) =>
  fetch(`http://127.0.0.1:${app.port}${path}`, {
    method: 'POST',
    ...(body instanceof FormData
      ? { body }
      : { body: JSON.stringify(body), headers: { 'content-type': 'application/json' } }),
  });

test('an agent is asked, watched over a reload, and stopped; the next request goes on', async () => {
  await button('Ondrelle Agent').click();
  // A locator is looked up anew at each use, so this one still works after the page reloads below.
  const talk = dock('Ondrelle Agent').getByRole('log');
  // Typed into whatever has the focus, so this also needs the dock to put the focus in its field
  // when it opens.
  await page.keyboard.type('#hang');
  await page.keyboard.press('Enter');
  await talk.getByText('Thinking.').waitFor();
  await page.reload();
  await button('Ondrelle Agent').click();
  await talk.getByText('Thinking.').waitFor();
  await button('Stop').click();
  await talk.getByText(/^Thinking\. Stopped$/).waitFor();
  await page.getByRole('textbox', { name: /^Ask the agent/ }).fill('#restart');
  await page.keyboard.press('Enter');
  await talk.getByText('The speech service is ready again. Done').waitFor();
  await page.reload();
  await button('Ondrelle Agent').click();
  await talk.getByText(/ready again\.\s+Done$/).waitFor();
  // The page is shared, so the dock is closed before the next test works in it.
  await button('Close').click();
});

test('an agent translates a dub and fits it to its time; it can be cancelled and tried again', async () => {
  const { film } = await makeFilm({ post }, [
    ['Ada', 'Good morning.'],
    ['Bruno', 'Thank you.'],
  ]);
  await page.getByRole('button', { name: 'Dubbing', exact: true }).click();
  await page.getByRole('link', { name: 'Dubbing', exact: true }).click();
  await page.getByRole('heading', { name: 'Dub a video or a recording' }).waitFor();
  const content = Buffer.from(await film.arrayBuffer());
  await page.getByLabel('Choose file').setInputFiles({ name: film.name, mimeType: 'video/mp4', buffer: content });
  await button('Good morning.').waitFor();
  await page.getByText('Agent', { exact: true }).click();
  const style = page.getByRole('textbox', { name: 'Translation style' });
  const translations = dock('Translations');

  // The style is the way to steer the agent here: #hang keeps it thinking until it is cancelled,
  // #crash ends it with exit code 7, and an empty style lets it translate.
  await style.fill('#hang');
  await button('Translate with an agent').click();
  await translations.getByText('Thinking.').waitFor();
  await translations.getByRole('button', { name: 'Cancel' }).click();
  await translations.getByText(/^Cancelled · /).waitFor();

  await style.fill('#crash');
  await button('Translate with an agent').click();
  await translations.getByText('Agent translation failed (exit code 7)').waitFor();
  // Cleared before the retry, which would otherwise run into the same crash. That the retry
  // succeeds shows it takes the style as it is now.
  await style.fill('');
  await translations.getByRole('button', { name: 'Retry · Spanish' }).click();
  await button('[codex] Good morning.').waitFor();

  // What the agent has written takes too long to say.
  await button('Generate dub').click();
  await translations.getByText(/Fitting lines/).waitFor();
  await page.getByText('Up to date. Lines: 2').waitFor();
  await button('Good morning.').waitFor();
});

test('the speech service gets its texts from an agent, once that is its language model', async () => {
  const connected = await post('/api/settings/llm-providers/claude/connect', {});
  expect(await connected.json()).toMatchObject({ ok: true });
  // Measured at 2 seconds for a slot of 1, the line is twice too long and so gives the agent a
  // reason to be asked. The answer keeps the text and says so with changed: false.
  const line = { id: 'a', text: 'Good morning to you all.', slot_seconds: 1, measured_seconds: 2 };
  const fitted = await post('/dub/agent-fit', { target_lang: 'en', segments: [line] });
  expect(await fitted.json()).toEqual({ segments: [{ id: 'a', text: line.text, changed: false }] });
});
