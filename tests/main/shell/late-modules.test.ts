/*
 * Checks that the function lateModule returns calls its loader again after a rejection, and then
 * answers further reads with the first success it got.
 */
import { expect, test, vi } from 'vitest';
import { lateModule } from '#shell/late-modules.ts';

test('a late part that could not be read is read once more, and then never again', async () => {
  const load = vi.fn().mockRejectedValueOnce(new Error('EMFILE')).mockResolvedValue('part');
  const read = lateModule(load);
  await expect(read()).rejects.toThrow('EMFILE');
  expect([await read(), await read()]).toEqual(['part', 'part']);
  expect(load).toHaveBeenCalledTimes(2);
});
