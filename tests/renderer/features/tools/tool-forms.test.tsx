/*
 * Drives the forms of several tools on one page and checks what they send, what they show and when
 * they drop a result. `show` gives three JSON routes the same responder, which notes the body and
 * then lets the test answer by path. The upload test sets up its own route, because its body is a
 * form and not JSON.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { tr, type PlainKey } from '#page/i18n/index.ts';
import type { Answer } from '#tests/support/page/requests.ts';
import { button, showTool } from '#tests/support/page/tools.tsx';

afterEach(() => vi.unstubAllGlobals());

const result = page.getByRole('region', { name: tr('tools.result') });

/** A tool on a backend that notes what it is sent. */
async function show(name: PlainKey, answer: (path: string) => Answer | Promise<Answer>) {
  const sent: unknown[] = [];
  const respond = async (request: Request) => {
    // Noted before the answer is awaited, so a test can see a request that is still open.
    sent.push(await request.json());
    return answer(new URL(request.url).pathname);
  };
  await showTool(name, {
    'POST /tools/direction': respond,
    'POST /tools/rate-fit': respond,
    'POST /tools/probe': respond,
  });
  return sent;
}

test('a line is fitted as typed, once it has a time', async () => {
  const sent = await show('tools.speech_rate_fit', () => ({
    body: { text: 'Short.', ratio: 0.9, attempts: 1, error: 'Still too long' },
  }));
  await page.getByRole('textbox', { name: tr('tools.translated_line') }).fill(' A long line. ');
  const slot = page.getByRole('spinbutton', { name: tr('tools.slot_seconds') });
  // Zero, a negative number and an empty field all count as no time.
  for (const typed of ['0', '-1', '']) {
    await slot.fill(typed);
    await expect.element(button('tools.fit')).toHaveAccessibleDescription(tr('disabledReason.slot_required'));
  }
  await slot.fill('0.1');
  await button('tools.fit').click();
  await expect.element(result).toHaveTextContent('Short.');
  await expect.element(result.getByRole('alert')).toHaveTextContent('Still too long');
  // The answer names no method, so a question mark stands in its place.
  await expect.element(result).toHaveTextContent(`${tr('tools.method')}?`);
  // The line keeps its outer spaces, unlike the path in the probe test, which is trimmed.
  expect(sent).toEqual([{ text: ' A long line. ', slot_seconds: 0.1, target_lang: 'en' }]);
  // A result belongs to the values it was made from, so a new time takes it away.
  await slot.fill('3');
  await expect.element(result).not.toBeInTheDocument();
});

test('a tool that was left begins anew, and its late answer is nobody’s', async () => {
  // Resolved by hand, so that the answer can arrive after the tool has been left.
  const late = Promise.withResolvers<Answer>();
  const sent = await show('tools.probe_file', (path) =>
    path.endsWith('probe') ? late.promise : { body: { instruct_prompt: 'calm' } },
  );
  await page.getByRole('textbox').fill('  /film.mp4 ');
  await userEvent.keyboard('{Enter}');
  // The request must be on its way before the tool changes, or there would be no late answer to
  // ignore.
  await expect.poll(() => sent).toEqual([{ path: '/film.mp4' }]);
  await button('tools.directorial_ai').click();
  late.resolve({ body: { codec: 'late' } });
  await page.getByRole('textbox').fill('calmly');
  await button('tools.parse').click();
  await expect.element(result).toHaveTextContent('calm');
  // Coming back finds an empty field and no result, so neither the path nor the late answer was
  // kept.
  await button('tools.probe_file').click();
  await expect.element(page.getByRole('textbox')).toHaveValue('');
  await expect.element(result).not.toBeInTheDocument();
});

test('a file is checked as soon as it is chosen', async () => {
  await showTool('tools.probe_file', {
    'POST /tools/probe-upload': async (request: Request) => {
      const media = (await request.formData()).get('media') as File;
      return { body: { format: { filename: media.name } } };
    },
  });
  // No button is pressed afterwards: choosing the file is what sends it.
  await userEvent.upload(document.querySelector<HTMLElement>('input[type=file]')!, new File(['x'], 'film.mkv'));
  await expect.element(result).toHaveTextContent('film.mkv');
});
