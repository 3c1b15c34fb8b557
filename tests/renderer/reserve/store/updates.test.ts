/*
 * Checks that the store's update fields follow the host, whether its state is asked for or pushed,
 * and that choices made in the store reach the host. The store is imported inside the test, after
 * the double is set up, so that it finds this host when it loads.
 */
import { expect, test, vi } from 'vitest';
import type { UpdateState } from '#shared/wire/updates.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';

test('how the update stands is what the host says, which hears of a new channel and of a refusal', async () => {
  let channel: UpdateState['channel'] = 'beta';
  const state = (): UpdateState => ({ status: 'idle', currentVersion: '1.2.3', progress: 0, channel });
  const later = vi.fn(async () => state());
  const host = bridgeDouble({
    updates: {
      getState: async () => state(),
      setChannel: async (next) => {
        channel = next;
        return state();
      },
      later,
    },
  });
  const { useAppStore } = await import('#page/reserve/store/app-store.ts');
  const store = useAppStore.getState;
  await expect.poll(store).toMatchObject({ appVersion: '1.2.3', updateChannel: 'beta', updateStatus: 'idle' });
  // "nightly" is no channel the host is given; it arrives there as stable.
  store().setUpdateChannelValue('nightly');
  await expect.poll(() => channel).toBe('stable');
  host.push('updates:state', { ...state(), status: 'downloaded', availableVersion: '1.3.0', progress: 100 });
  expect(store()).toMatchObject({ updateStatus: 'ready', updateVersion: '1.3.0', updateChannel: 'stable' });
  // A dismissal is passed on as later, whose answer is idle again.
  await store().dismissUpdate();
  expect(later).toHaveBeenCalledOnce();
  expect(store().updateStatus).toBe('idle');
});
