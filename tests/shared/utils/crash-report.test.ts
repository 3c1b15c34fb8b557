import { expect, test } from 'vitest';
import { nativeCrashExcerpt, nativeFaultSummary } from '#shared/utils/crash-report.ts';
import { classifyInstallFailure, type FailureEvidence, failureGuidance } from '#shared/utils/install-failure.ts';

const LIBRARIES = '/home/jane/runtime/project/.venv/lib/python3.11/site-packages';
const frame = (path: string, line: number, name: string) => `  File "${path}", line ${line} in ${name}`;
const inTorch = (count: number, from = 0) =>
  Array.from({ length: count }, (_, i) => frame(`${LIBRARIES}/torch/nn/module.py`, from + i, 'forward'));

const DUMP = [
  'Fatal Python error: Aborted',
  'Current thread 0x01 (most recent call first):',
  frame('/old.py', 1, 'earlier'),
  'INFO restarted',
  'Fatal Python error: Segmentation fault',
  '',
  'Thread 0x07 [loader] (most recent call first):',
  ...inTorch(4),
  frame(`${LIBRARIES}/dedirarur/model.py`, 12, 'load'),
  frame(`${LIBRARIES}/dedirarur/model.py`, 90, 'main'),
  '',
  'Current thread 0x08 (most recent call first):',
  ...inTorch(40),
  ...Array<string>(50).fill(frame(String.raw`C:\app\backend\core\render.py`, 7, 'render')),
  frame('/usr/lib/python3.11/threading.py', 982, 'run'),
  'Extension modules: numpy.core (total: 1)',
  frame('/never.py', 1, 'seen'),
].join('\n');

test('a dump shrinks to where it failed, and stays as it is when condensed again', () => {
  const excerpt = nativeCrashExcerpt(DUMP);
  expect(excerpt.split('\n')).toEqual([
    'Fatal Python error: Segmentation fault',
    'Current thread 0x08 (most recent call first):',
    frame('…/torch/nn/module.py', 0, 'forward'),
    frame('…/torch/nn/module.py', 1, 'forward'),
    frame('…/torch/nn/module.py', 2, 'forward'),
    '  … 37 more frames',
    frame('backend/core/render.py', 7, 'render'),
    '  [Previous line repeated 49 more times]',
    '  … 1 more frame',
    'Thread 0x07 [loader] (most recent call first):',
    frame('…/torch/nn/module.py', 0, 'forward'),
    '  … 3 more frames',
    frame('dedirarur/model.py', 12, 'load'),
    '  … 1 more frame',
  ]);
  expect(nativeCrashExcerpt(excerpt)).toBe(excerpt);
  expect(nativeFaultSummary(DUMP)).toBe(
    'Fatal Python error: Segmentation fault at …/torch/nn/module.py:0 in forward (from backend/core/render.py:7 in render)',
  );
});

test('a fault deep inside libraries keeps its innermost frames', () => {
  const dump = ['Windows fatal exception: access violation', 'Stack (most recent call first):', ...inTorch(100)];
  const lines = nativeCrashExcerpt(dump.join('\r\n')).split('\n');
  expect(lines.slice(2)).toEqual([
    ...Array.from({ length: 6 }, (_, i) => frame('…/torch/nn/module.py', i, 'forward')),
    '  … 94 more frames',
  ]);
});

test('text without a dump gives nothing; a dump without frames its header', () => {
  expect([nativeCrashExcerpt('all well'), nativeFaultSummary('all well')]).toEqual(['', '']);
  expect(nativeFaultSummary('Fatal Python error: Bus error')).toBe('Fatal Python error: Bus error');
});

test.each<{ seen: string; evidence: FailureEvidence; output: string[]; told: string[]; excerpt: string[] }>([
  {
    seen: 'a call into a null pointer',
    evidence: { stage: 'crashed', signal: 'SIGSEGV' },
    output: [
      'INFO ready',
      'Fatal Python error: Segmentation fault',
      '',
      'Thread 0x00007fae9f6776c0 (most recent call first):',
      frame('/srv/app/backend/watch.py', 6, '<lambda>'),
      frame('/usr/lib/python3.11/threading.py', 982, 'run'),
      '',
      'Current thread 0x00007faea040bb80 (most recent call first):',
      frame('/usr/lib/python3.11/ctypes/__init__.py', 519, 'string_at'),
      frame('/srv/app/backend/load.py', 5, 'read'),
      frame('/srv/app/backend/load.py', 7, '<module>'),
    ],
    told: ['NATIVE_ACCESS_VIOLATION', 'native_crash'],
    excerpt: [
      'Fatal Python error: Segmentation fault',
      'Current thread 0x00007faea040bb80 (most recent call first):',
      frame('…/ctypes/__init__.py', 519, 'string_at'),
      frame('backend/load.py', 5, 'read'),
      frame('backend/load.py', 7, '<module>'),
      'Thread 0x00007fae9f6776c0 (most recent call first):',
      frame('backend/watch.py', 6, '<lambda>'),
      '  … 1 more frame',
    ],
  },
  {
    seen: 'a library for newer processors',
    evidence: { stage: 'crashed', exitCode: 3221225501 },
    output: [
      'Windows fatal exception: code 0xc000001d',
      'Current thread 0x00002a10 (most recent call first):',
      frame(String.raw`C:\Users\jane\run\.venv\Lib\site-packages\numpy\core\overrides.py`, 24, '<module>'),
    ],
    told: ['NATIVE_ILLEGAL_INSTRUCTION', 'illegal_instruction', 'backend.hint_illegal_instruction'],
    excerpt: [
      'Windows fatal exception: code 0xc000001d',
      'Current thread 0x00002a10 (most recent call first):',
      frame('…/numpy/core/overrides.py', 24, '<module>'),
    ],
  },
  {
    seen: 'a blocked library, which is no crash',
    evidence: { stage: 'crashed', exitCode: 1 },
    output: ['ImportError: DLL load failed: An Application Control policy has blocked this file.'],
    told: ['WINDOWS_APP_CONTROL_BLOCKED', 'app_control_policy', 'backend.hint_app_control_policy'],
    excerpt: [''],
  },
])('recorded output of $seen: code, guidance and excerpt', ({ evidence, output, told, excerpt }) => {
  const code = classifyInstallFailure({ ...evidence, logLines: output });
  const { cause, hints } = failureGuidance(code, { ...evidence, logLines: output });
  expect([code, cause, ...hints]).toEqual(told);
  expect(nativeCrashExcerpt(output.join('\n')).split('\n')).toEqual(excerpt);
});
