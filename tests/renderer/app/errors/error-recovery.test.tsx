/*
 * Checks what a user meets when part of the page throws: a message without secrets, a retry, a
 * request prepared for the repair agent and, for a script that failed to load, a reload. The tests
 * go from one failing page inside a working frame, through `ErrorRecovery` on its own, to a
 * failure of the whole frame. Session storage and the pending repair request outlive a test, so
 * both are emptied first.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { ErrorBoundary } from '#page/app/errors/error-boundary.tsx';
import { ErrorRecovery } from '#page/app/errors/error-recovery.tsx';
import { repairAgents, takePendingRepairRequest } from '#page/lib/repair-request.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

const retry = page.getByRole('button', { name: 'Retry' });
const missing = () => new TypeError('Failed to fetch dynamically imported module: https://x/assets/tools.js');

beforeEach(() => {
  sessionStorage.clear();
  // Called for its effect alone: a request left over from an earlier test would otherwise pass for
  // a new one.
  takePendingRepairRequest();
  repairAgents.setState({ installed: true });
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
});

test('a page that fails leaves the frame in use, hides secrets and works again after a retry', async () => {
  // Read at each render, so the same component can fail first and succeed after the retry.
  let broken = true;
  const Tools = () => {
    if (broken) throw new Error('No reel for Bearer abcdefghijklmnop0123456789');
    return 'Page of tools';
  };
  const { router } = await showStudio({ pages: { '/tools': Tools, '/clone': () => 'Page of clones' } });
  await expect.element(page.getByRole('alert')).toHaveTextContent('No reel for');
  expect(page.getByRole('alert').element().textContent).not.toContain('abcdefgh');
  expect(takePendingRepairRequest()).toMatchObject({ autoFix: true, report: expect.stringContaining('No reel for') });
  // The page of tools is still broken here; reaching another one through the navigation proves
  // that the frame around it survived.
  await page.getByRole('button', { name: 'Voice', exact: true }).click();
  await page.getByRole('link', { name: 'Clone' }).click();
  await expect.element(page.getByText('Page of clones')).toBeVisible();
  // Coming back fails again, as `broken` is still true. Only then is the cause removed, so it is
  // the retry that brings the page back.
  await router.navigate({ to: '/tools' });
  broken = false;
  await retry.click();
  await expect.element(page.getByText('Page of tools')).toBeVisible();
});

test('a missing part of the page is loaded anew once by itself, then only when asked', async () => {
  const reload = vi.fn();
  const show = (error: unknown, reset = () => {}) =>
    render(<ErrorRecovery error={error} reset={reset} reload={reload} />);
  // With faked timers a pending reload would fire in `runAllTimers`. None does, so unmounting
  // cancels it, and the automatic reload is still available for the next render.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  await (await show(missing())).unmount();
  vi.runAllTimers();
  vi.useRealTimers();
  expect(reload).not.toHaveBeenCalled();

  const first = await show(missing());
  await expect.poll(() => reload.mock.calls.length).toBe(1);
  // While the page helps itself by reloading, no repair is requested.
  expect(takePendingRepairRequest()).toBeNull();
  await first.unmount();

  // The automatic reload is used up, so this time a repair request appears and the count stays at
  // 1. Retry calls `reset`, which renders a fresh error of the same kind, and that leads to the
  // second reload.
  const second = await show(
    missing(),
    () => void second.rerender(<ErrorRecovery error={missing()} reset={() => {}} reload={reload} />),
  );
  expect(takePendingRepairRequest()).not.toBeNull();
  expect(reload).toHaveBeenCalledTimes(1);
  await retry.click();
  await expect.poll(() => reload.mock.calls.length).toBe(2);
});

test('when the whole frame fails, an agent can still be asked about it', async () => {
  bridgeDouble();
  const Frame = () => {
    throw new Error('Nothing holds');
  };
  // No studio is rendered here, so the dock has to come from the boundary itself.
  await render(
    <ErrorBoundary>
      <Frame />
    </ErrorBoundary>,
  );
  const dock = page.getByRole('region', { name: 'Ondrelle Agent' });
  await expect.element(dock.getByRole('textbox')).toHaveValue(expect.stringContaining('Nothing holds'));
  vi.unstubAllGlobals();
});
