/*
 * Runs the graphics card offer in a browser against canned backend answers. `showOffer` fixes the
 * offer that is loaded and queues the replies to the buttons; the tests then click and watch
 * whether the banner stays or goes. The query client is shared between tests, so it is emptied
 * before each one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { GpuOfferBanner } from '#page/features/gpu-offer/gpu-offer-banner.tsx';
import { queryClient } from '#page/lib/api/query-client.ts';
import { answerRequests, type Answer } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';
import type { GpuOffer } from '#shared/wire/engines.ts';

beforeEach(() => queryClient.clear());
afterEach(() => vi.unstubAllGlobals());

const offer: GpuOffer = { show: true, active: false, gpu_name: 'Arc A770', quant: 'Q8', download_mb: 0 };

/** Offers it, and answers each answer with the next of `answers`. */
async function showOffer(...answers: Answer[]) {
  const path = '/engines/dedirarur-gguf/gpu-offer';
  // Loading gives the same offer every time, so only a POST can bring news. Each POST takes the
  // next answer off the queue, so a test has to pass one per click.
  answerRequests({ [`GET ${path}`]: { body: offer }, [`POST ${path}`]: () => answers.shift()! });
  await showStudio({ pages: { '/': () => null }, frame: GpuOfferBanner });
  await expect.element(banner).toHaveTextContent(/found Arc A770.*Nothing to download/);
}
const banner = page.getByRole('complementary');
const accept = page.getByRole('button', { name: 'Use graphics card' });

test('the offer stays until an answer has taken effect', async () => {
  const done = { ...offer, show: false, active: true, download: { status: 'already_installed' } };
  // The refusal and the answer with `active` still false both keep the banner, although the latter
  // says `show: false`. After accepting, it takes `active: true` to end the offer.
  await showOffer({ status: 403, body: {} }, { body: { ...offer, show: false } }, { body: done });
  await accept.click();
  await expect.element(banner).toHaveTextContent(/Accept the licence first/);
  await accept.click();
  await expect.element(banner.getByRole('alert')).toBeVisible();
  await accept.click();
  await expect.element(banner).not.toBeInTheDocument();
  await expect.element(page.getByText('Speech is now made on Arc A770').first()).toBeVisible();
});

test('declined, it goes without a word', async () => {
  // The body that counts as a failure after accepting is the expected result of declining.
  await showOffer({ body: { ...offer, show: false } });
  await page.getByRole('button', { name: 'Not now' }).first().click();
  await expect.element(banner).not.toBeInTheDocument();
  expect(document.querySelector('[data-type=success]')).toBeNull();
});
