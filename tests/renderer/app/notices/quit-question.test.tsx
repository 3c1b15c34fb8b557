import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { QuitQuestion } from '#page/app/notices/quit-question.tsx';
import { tr } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { beginAppActivity } from '#page/lib/backend/activities.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

test('a quit that cuts something off names it and waits; neither a restart that has asked nor a signal does', async () => {
  const host = bridgeDouble({});
  answerRequests({});
  await showStudio({ pages: { '/': () => null }, frame: QuitQuestion });
  const dialog = page.getByRole('dialog', { name: tr('app.quit_running') });
  const ask = (restarts: boolean, bySignal: boolean) => host.push('app:flush-persistence', restarts, bySignal);
  ask(false, false);
  const endTake = beginAppActivity('synthesis');
  queryClient.setQueryData(queryKeys.callList, [{ id: 'a', status: 'in_progress' }]);
  ask(true, false);
  ask(false, true);
  await expect.element(dialog).not.toBeInTheDocument();

  ask(false, false);
  const named = () =>
    dialog
      .getByRole('listitem')
      .elements()
      .map((item) => item.textContent);
  await expect.poll(named).toEqual([tr('app.quit_call'), tr('app.quit_speech')]);
  queryClient.removeQueries({ queryKey: queryKeys.callList });
  endTake();
  await dialog.getByRole('button', { name: tr('app.quit_anyway') }).click();
  expect(host.bridge.window.close).toHaveBeenCalledOnce();
});
