/*
 * Checks that a recording whose delivery fails is kept for a later try and that the recorder does
 * not stay busy.
 */
import { expect, test } from 'vitest';
import { createRecording } from '#page/lib/recording/recording.ts';
import { keepSound } from '#page/lib/recording/kept-sound.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { takeFaults } from '#tests/support/page/faults.ts';

test('whoever fails to take a recording leaves it waiting, and the microphone free', async () => {
  answerRequests({});
  const place = { draft: 'recorded-source' } as const;
  // Leaves behind a finished sound of 5000 bytes, which `open` below finds under the same `place`
  // and hands to the deliverer.
  const left = keepSound(place);
  left.begin();
  left.add(new Blob([new Uint8Array(5000)], { type: 'audio/webm' }));
  left.end();
  left.leave();

  const recording = createRecording(false, place);
  recording.deliverTo(() => Promise.reject(new Error('A module is gone')));
  const close = recording.open();
  await expect.poll(takeFaults).toEqual([expect.stringContaining('A module is gone')]);
  expect(recording.store.getState().isCleaning).toBe(false);
  expect(keepSound(place).takeUp()).toHaveLength(1);
  close();
});
