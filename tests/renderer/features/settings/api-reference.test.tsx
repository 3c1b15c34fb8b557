/*
 * Covers the API reference from the description to the page. First the filter is checked as a
 * plain function, then the viewer with a description full of markup and scripts, and then the
 * settings around it with an answered request for /openapi.json, including failure, retry and
 * being offline.
 */
import { onlineManager } from '@tanstack/react-query';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { ApiReferenceSettings } from '#page/features/settings/api-reference/api-reference-settings.tsx';
import ApiReferenceViewer from '#page/features/settings/api-reference/api-reference-viewer.tsx';
import { ownDescription } from '#page/features/settings/api-reference/own-description.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { answerRequests, type Answer } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

beforeEach(() => queryClient.clear());
afterEach(() => vi.unstubAllGlobals());

/**
 * Stands wherever a description may name a foreign address; none of them may be left after
 * filtering.
 */
const evil = 'https://evil.example';

test('of a stranger’s description only what the backend can do is left', () => {
  // Of these fields only the summary may remain: the others name foreign servers, sign-in or
  // outside documents.
  const operation = {
    summary: 'Speak',
    servers: [{ url: evil }],
    security: [{ key: [] }],
    externalDocs: { url: evil },
  };
  // Here "servers" is the name of a property and not a keyword, so it must be kept, like the path
  // "/servers" and the schema "security" below. The reference to another host becomes an empty
  // schema, the one within the document stays.
  const named = {
    servers: { type: 'string', default: 'x' },
    far: { $ref: `${evil}/schema.json` },
    near: { $ref: '#/a' },
  };
  // The server list is not just emptied but filled with the address given as the second argument.
  expect(
    ownDescription(
      {
        openapi: '3.1.0',
        servers: [{ url: evil }],
        paths: { '/servers': { servers: [{ url: evil }], get: operation } },
        components: { securitySchemes: { key: { type: 'oauth2' } }, schemas: { security: { properties: named } } },
      },
      'https://own/api/',
    ),
  ).toEqual({
    openapi: '3.1.0',
    servers: [{ url: 'https://own/api/' }],
    paths: { '/servers': { get: { summary: 'Speak' } } },
    components: { schemas: { security: { properties: { ...named, far: {} } } } },
  });
});

test('a description runs nothing in the page, fetches nothing, and is one region of it', async () => {
  const ran = vi.fn();
  // Inline handlers and scripts look names up on the window, so the spy has to be a global for
  // them to reach it.
  vi.stubGlobal('ran', ran);
  // Several ways for text to run code or lead the page away: a failing image, a script, a frame
  // reaching its parent, a refresh and a link.
  const trap = `<img src="x" onerror="ran()"><script>ran()</script><iframe srcdoc="<script>parent.ran()</script>"></iframe>
    <meta http-equiv="refresh" content="0;url=${evil}"><a href="javascript:ran()">Read me</a>`;
  // The same text goes into title, tag, summary and description, as each may be rendered in its
  // own way.
  const spec = {
    openapi: '3.1.0',
    info: { title: `Strange ${trap}`, version: '1', description: trap, termsOfService: 'javascript:ran()' },
    tags: [{ name: 'voices', description: trap }],
    paths: { '/voices': { get: { tags: ['voices'], summary: `Voices ${trap}`, description: trap } } },
  };
  await render(<ApiReferenceViewer spec={spec} server="https://own" />);
  const reference = page.getByRole('region', { name: 'Ondrelle API' });
  // Clicks each match directly on the element, since a locator's own click refuses more than one
  // match.
  const click = (text: string | RegExp) => {
    for (const element of page.getByText(text).elements()) (element as HTMLElement).click();
  };
  // The first round looks at the introduction. Its last click opens the operation, and the second
  // round repeats the checks there.
  for (const shown of ['Terms of Service', /^get/i]) {
    await expect.element(reference.getByText(shown)).toBeVisible();
    await expect.element(reference.getByText('Read me').first()).toBeVisible();
    expect(reference.element().querySelectorAll('script, iframe, [onerror]')).toHaveLength(0);
    click(/^(?:Read me|Terms of Service)$/);
    // The pattern ends in "<", so it matches only if the markup in the summary is shown as plain
    // text.
    click(/Voices </);
  }
  // The viewer sits inside a page, so it must be a region and bring no main landmark of its own.
  expect(page.getByRole('main').elements()).toEqual([]);
  expect(ran).not.toHaveBeenCalled();
});

test('a backend that doesn’t describe itself is asked again', async () => {
  let failing = true;
  answerRequests({
    'GET /openapi.json': () =>
      failing ? { status: 422, body: { detail: 'Out of order' } } : { body: { openapi: '3.1.0', paths: {} } },
  });
  // The settings are passed as the frame around an empty page, so nothing else is rendered beside
  // them.
  await showStudio({ pages: { '/': () => null }, frame: ApiReferenceSettings });
  await expect.element(page.getByRole('alert')).toHaveTextContent('The API description is not available');
  failing = false;
  await page.getByRole('button', { name: 'Retry' }).click();
  await expect.element(page.getByRole('region', { name: 'Ondrelle API' })).toBeVisible();
});

test('while the backend is away the reference says so at once, and is read when it is back', async () => {
  // One answer for each request: the first reading, the Retry, and the reading after coming back.
  const answers: Answer[] = [{ status: 503 }, { status: 503 }, { body: { openapi: '3.1.0', paths: {} } }];
  const made = answerRequests({ 'GET /openapi.json': () => answers.shift()! });
  // TanStack Query by default holds queries back while offline. The two requests counted below
  // show that this one goes out all the same.
  onlineManager.setOnline(false);
  // The manager is shared, and this runs even if an expectation fails before the test puts it back
  // online.
  onTestFinished(() => onlineManager.setOnline(true));
  await showStudio({ pages: { '/': () => null }, frame: ApiReferenceSettings });
  await page.getByRole('button', { name: 'Retry' }).click();
  // Waits for the second attempt to end before the requests are counted.
  await expect.element(page.getByRole('button', { name: 'Retry' })).toBeEnabled();
  expect(made).toHaveLength(2);
  // No click follows: being online again has to start the third request by itself.
  onlineManager.setOnline(true);
  await expect.element(page.getByRole('region', { name: 'Ondrelle API' })).toBeVisible();
});
