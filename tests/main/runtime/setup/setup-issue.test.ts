/*
 * Checks how a failed setup is sorted into trouble with space, access or locked files, or into
 * none of these, by the error's code and its stderr.
 */
import { expect, test } from 'vitest';
import { RuntimeLaunchRefusedError } from '#main/backend/launch-refusal.ts';
import { runtimeFailureMessage } from '#main/backend/runtime-failure.ts';
import { setupIssueOf } from '#main/runtime/setup/setup-issue.ts';

const failed = (fields: object) => Object.assign(new Error('Runtime setup exited with code 2'), fields);

// Exit code 2 tells nothing by itself, so stderr decides those rows. A telling code goes first:
// DOWNLOAD_STALLED gives undefined although its stderr speaks of a full device.
test.each([
  ['space', { code: 'ENOSPC' }],
  ['space', { code: 2, stderr: 'error: failed to write: No space left on device (os error 28)' }],
  ['access', { code: 'EROFS' }],
  ['access', { code: 2, stderr: 'error: failed to create directory: Permission denied (os error 13)' }],
  ['files_locked', { code: 'RUNTIME_FILES_LOCKED' }],
  [undefined, { code: 'DOWNLOAD_STALLED', stderr: 'No space left on device' }],
  [undefined, { code: 2, stderr: 'error: something else' }],
])('%s is told by %o', (issue, fields) => expect(setupIssueOf(failed(fields))).toBe(issue));

test('a program that the system does not start is no matter of the folder', async () => {
  // This EACCES comes from spawn, so it must not be read as a folder that refuses writing.
  const cause = Object.assign(new Error('spawn EACCES'), { code: 'EACCES', syscall: 'spawn' });
  const refusal = new RuntimeLaunchRefusedError('/runtime/python', cause);
  expect(setupIssueOf(refusal)).toBeUndefined();
  expect(await runtimeFailureMessage(refusal)).toBe('Could not start /runtime/python: spawn EACCES');
});
