/*
 * Checks the rules behind updating without a network: how versions are ordered, which errors may
 * pass by themselves, which count as failed verification, and when the next check is due.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { scheduleUpdateChecks } from '#main/updates/check-schedule.ts';
import { classifyDownloadError, isTransientUpdateError } from '#main/updates/update-errors.ts';
import { compareAppVersions } from '#main/updates/versions.ts';

afterEach(() => vi.useRealTimers());

// Prerelease numbers compare as numbers, so beta.10 is above beta.9. The incomplete 1.2 ranks
// below 1.1.0.
test.each([
  ['0.5.8', 'v0.5.8', 0],
  ['1.2.0-beta.3', '1.2.0', -1],
  ['1.2.0-beta.10', '1.2.0-beta.9', 1],
  ['1.10.0', '1.9.9', 1],
  ['1.2.0-rc.1', '1.2.0', -1],
  ['1.2.0-rc.1', '1.2.0-rc.1', 0],
  ['1.2', '1.1.0', -1],
])('%s against %s gives %i', (left, right, order) => {
  expect(compareAppVersions(left, right)).toBe(order);
});

// The 502 inside the file name in the last row must not be taken for an HTTP status.
test.each([
  [true, Object.assign(new Error('gone'), { code: 'ECONNRESET' })],
  [true, new Error('failed', { cause: new Error('getaddrinfo ENOTFOUND host') })],
  [true, Object.assign(new Error('busy'), { statusCode: 429 })],
  [true, new Error('Latest release lookup failed (503)')],
  [true, new DOMException('too long', 'TimeoutError')],
  [false, new Error('Latest release lookup failed (404)')],
  [false, new Error('Ondrelle-1.502.0 has another checksum')],
])('whether it may work in a moment: %s for %s', (transient, error) => {
  expect(isTransientUpdateError(error)).toBe(transient);
});

test('a broken promise of the manifest counts as such wherever it shows', () => {
  const error = new Error('failed', { cause: new Error('SHA-512 mismatch') });
  expect(classifyDownloadError(error)).toBe('verify');
  expect(classifyDownloadError(new Error('ENOSPC'))).toBe('download');
});

test('checks come every six hours, after failures sooner and then more patiently, until they are stopped', async () => {
  vi.useFakeTimers();
  const start = Date.now();
  const hours: number[] = [];
  const outcomes = [true, false, new Error('no network'), false, false, false, true];
  const stop = scheduleUpdateChecks(async () => {
    // Subtracts the 10 seconds before the first check, so the list holds whole hours.
    hours.push((Date.now() - start - 10_000) / 3_600_000);
    const outcome = outcomes[hours.length - 1] ?? true;
    if (outcome instanceof Error) throw outcome;
    return outcome;
  });
  await vi.advanceTimersByTimeAsync(32 * 3_600_000);
  // A success is followed by 6 hours. The five failures from hour 6 on are followed by 1, 2, 4, 6
  // and 6 hours, which gives 7, 9, 13, 19 and 25; the success at 25 leads to 31.
  expect(hours).toEqual([0, 6, 7, 9, 13, 19, 25, 31]);
  stop();
  await vi.advanceTimersByTimeAsync(24 * 3_600_000);
  expect(hours).toHaveLength(8);
});
