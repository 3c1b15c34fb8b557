import { afterEach, expect, test } from 'vitest';
import { create } from 'zustand';
import { slots } from '#page/app/slots.tsx';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

const before = { ...slots };
afterEach(() => void Object.assign(slots, before));

test('title bars keep clear of what stands in the corner, as it comes and goes', async () => {
  answerRequests({});
  const usePill = create<{ shown: boolean }>(() => ({ shown: false }));
  const Pill = () => usePill().shown && <i className="inline-block w-20" />;
  slots.updatePill = Pill;
  const space = () => parseFloat(document.documentElement.style.getPropertyValue('--corner-space'));
  const { unmount } = await showStudio({ pages: { '/page': () => 'Page' } });
  await expect.poll(space).toBeGreaterThan(12);
  const alone = space();
  usePill.setState({ shown: true });
  // Its own width and the gap beside it.
  await expect.poll(space).toBe(alone + 88);
  await unmount();
  expect(space()).toBeNaN();
});
