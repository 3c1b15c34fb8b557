import { expect, test } from 'vitest';
import { nativeCrashExcerpt, nativeFaultSummary } from '#shared/utils/crash-report.ts';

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
