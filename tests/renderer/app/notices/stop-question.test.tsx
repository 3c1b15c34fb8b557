/*
 * Calls `mayStopWork` with nothing running and then with one activity, and checks that its promise
 * settles as the dialog is answered.
 */
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { StopQuestion } from '#page/app/notices/stop-question.tsx';
import { tr } from '#page/i18n/index.ts';
import { beginAppActivity } from '#page/lib/backend/activities.ts';
import { mayStopWork } from '#page/lib/backend/stop-question.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

test('the backend ends unasked while nothing runs, and otherwise as somebody answers', async () => {
  answerRequests({});
  await showStudio({ pages: { '/': () => null }, frame: StopQuestion });
  expect(await mayStopWork()).toBe(true);
  // `beginAppActivity` gives back the function that ends the activity. Handed over as cleanup, it
  // leaves the work running through both rounds.
  onTestFinished(beginAppActivity('synthesis'));
  const asked = page.getByRole('dialog', { name: tr('backend.stop_title') });
  for (const [button, mayStop] of [
    ['common.cancel', false],
    ['backend.stop_confirm', true],
  ] as const) {
    // Not awaited yet, as the promise settles only once a button is pressed.
    const answer = mayStopWork();
    await expect.element(asked).toHaveTextContent(tr('update.restart_confirm', { count: 1 }));
    await asked.getByRole('button', { name: tr(button) }).click();
    expect(await answer).toBe(mayStop);
    // The dialog must be gone before the next round, which would otherwise find the old one.
    await expect.element(asked).not.toBeInTheDocument();
  }
});
