/*
 * Tests two settings panels, one for a transcription server and one for voice previews, and the
 * wording for the time since the last check. The panels run in a browser page against scripted
 * answers. Queued answers are used up one by one, so a first attempt fails and the same press then
 * succeeds, which shows what the page keeps and what it clears in between.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { AsrOpenAiCompatSettings } from '#page/features/models/outside/asr-openai-compat-settings.tsx';
import { formatChecked } from '#page/features/models/outside/voice-previews.ts';
import { VoicePreviewsSettings } from '#page/features/models/outside/voice-previews-settings.tsx';
import { queryClient } from '#page/lib/api/query-client.ts';
import { answerRequests, type Answer } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

beforeEach(() => queryClient.clear());
afterEach(() => vi.unstubAllGlobals());

test('the transcription server is tested with what is typed, once that is saved; its key stays unless another is typed', async () => {
  let server = { base_url: 'http://old.example/v1', model: 'whisper-1', has_key: false };
  const saved: object[] = [];
  // Only the first save is refused; once the queue is empty, the route answers with `server`.
  const refusals: Answer[] = [{ status: 500, body: { detail: 'The disk is full' } }];
  const made = answerRequests({
    'GET /api/settings/asr-openai-compat': () => ({ body: server }),
    async 'PUT /api/settings/asr-openai-compat'(request) {
      const { api_key, ...rest } = (await request.json()) as { base_url: string; model: string; api_key?: string };
      saved.push({ api_key, ...rest });
      // A body without `api_key` keeps the key already there. The page learns only that there is
      // one, not what it is.
      server = { ...rest, has_key: server.has_key || api_key !== undefined };
      return refusals.shift() ?? { body: server };
    },
    'POST /api/settings/asr-openai-compat/test': { body: { ok: true, model_found: false, latency_ms: 12.6 } },
  });
  await showStudio({ pages: { '/': () => null }, frame: AsrOpenAiCompatSettings });
  const key = page.getByRole('textbox', { name: 'API key' });
  const model = page.getByRole('textbox', { name: 'Model' });
  const tryIt = page.getByRole('button', { name: 'Test' });
  await expect.element(model).toHaveValue('whisper-1');

  await key.fill('k3y');
  await tryIt.click();
  await expect.element(page.getByRole('alert')).toBeVisible();
  // After a failed save the typed key has to stay, or it would have to be typed again. The test
  // request must not go out either, since it would try the old settings.
  await expect.element(key).toHaveValue('k3y');
  expect(made).not.toContain('POST /api/settings/asr-openai-compat/test');

  await tryIt.click();
  // The 12.6 ms are rounded to 13. The server answers but lacks the model, which is reported along
  // with the time.
  await expect.element(page.getByText('answered in 13 ms, but does not offer whisper-1')).toBeVisible();
  await expect.element(key).toHaveValue('');
  await model.fill('whisper-2');
  // The result was for the former model, so it goes as soon as the field changes.
  await expect.element(page.getByText('answered in')).not.toBeInTheDocument();
  await page.getByRole('button', { name: 'Save' }).click();
  await expect.element(page.getByText('Saved', { exact: true })).toBeVisible();
  await page.getByRole('textbox', { name: 'Address' }).fill('http://new.example/v1');
  await expect.element(page.getByText('Paste the key for this one')).toBeVisible();
  // The refused save is skipped. The last one carries no key, because the field was emptied after
  // the key had been saved.
  expect(saved.slice(1)).toEqual([
    { base_url: 'http://old.example/v1', model: 'whisper-1', api_key: 'k3y' },
    { base_url: 'http://old.example/v1', model: 'whisper-2', api_key: undefined },
  ]);
});

test('previews tell how they stand, also when they cannot be switched', async () => {
  // 9 samples of 8 still count as all downloaded. 90,000 seconds are 25 hours, which reads as
  // yesterday.
  const on = { enabled: true, featured_cached: 9, featured_total: 8, checked_seconds_ago: 90_000 };
  const answers: Answer[] = [{ status: 503, body: { detail: 'The gallery is closed' } }, { body: on }];
  answerRequests({
    'GET /archetypes/previews/status': { body: { enabled: false } },
    'PUT /archetypes/previews': () => answers.shift()!,
  });
  await showStudio({ pages: { '/': () => null }, frame: VoicePreviewsSettings });
  const toggle = page.getByRole('switch', { name: 'Voice previews' });
  await toggle.click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('The gallery is closed');
  // The refused switch must fall back to what the backend still has.
  await expect.element(toggle).not.toBeChecked();
  await toggle.click();
  await expect.element(toggle).toBeChecked();
  await expect.element(page.getByText('The main samples are downloaded · Checked yesterday')).toBeVisible();
  expect(page.getByRole('alert').query()).toBeNull();
});

// The pairs sit on the edges of the units: 60 seconds already make a minute, and 3599 are rounded
// down to 59 minutes, not up to an hour. Without a time there is no text.
test.each([
  [undefined, null],
  [59, 'this minute'],
  [60, '1 minute ago'],
  [3599, '59 minutes ago'],
  [3600, '1 hour ago'],
  [86_400, 'yesterday'],
])('%s seconds ago reads as %s', (seconds, text) => expect(formatChecked(seconds, 'en')).toBe(text));
