/*
 * Renders the link to the repository with a stubbed fetch and checks when it appears and how it
 * writes the count of stars. The address comes from a shared object that the tests change, so it
 * is put back to null after each one.
 */
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { GithubStar } from '#page/components/workspace/github-star.tsx';
import { outsideAddresses } from '#shared/config/outside-addresses.ts';

const link = page.getByRole('link', { name: 'Star on GitHub' });
const fetched = vi.fn<typeof fetch>();
/**
 * A new client each time means that no count is left in a cache and each case makes its one
 * request.
 */
const show = () =>
  render(
    <QueryClientProvider client={new QueryClient()}>
      <GithubStar />
    </QueryClientProvider>,
  );

afterEach(() => {
  outsideAddresses.repository = null;
  fetched.mockReset();
  vi.unstubAllGlobals();
});

test('without a public repository there is neither a link nor a request', async () => {
  vi.stubGlobal('fetch', fetched);
  await show();
  expect(link.elements()).toEqual([]);
  expect(fetched).not.toHaveBeenCalled();
});

// Only whole numbers from zero up are shown, shortened from thousands on; anything else leaves the
// bare word.
test.each([
  [12_345, 'Star12.3K'],
  [0, 'Star0'],
  [-1, 'Star'],
  [1.5, 'Star'],
  ['7', 'Star'],
])('a count of %j reads "%s"', async (count, text) => {
  outsideAddresses.repository = { home: 'https://code.example/ondrelle', facts: 'https://api.example/ondrelle' };
  vi.stubGlobal('fetch', fetched);
  fetched.mockImplementation(async () => Response.json({ stargazers_count: count }));
  await show();
  await expect.poll(() => fetched.mock.calls.length).toBe(1);
  await expect.element(link).toHaveTextContent(text);
  // "Star" alone already matches before the answer is drawn. One more turn of the event loop lets
  // a wrong count appear before the exact comparison.
  await new Promise((resolve) => setTimeout(resolve));
  expect(link.element().textContent).toBe(text);
});
