/*
 * Checks which takes of a history are shown, in what order, and how their length is written.
 */
import { expect, test } from 'vitest';
import { recentTakes, takeLength } from '#page/speech/takes/recent-takes.ts';
import { take } from '#tests/support/page/voices.ts';

test('a script spoken many times by voices of one kind is one take, and no take is shown as empty', () => {
  const history = [
    take('old', { text: 'A line', created_at: '2026-01-01T00:00:00Z' }),
    take('tagged', { text: '[sigh] [low]  a  LINE', created_at: 1_800_000_000 }),
    take('designed', { text: 'A line', mode: 'design', created_at: 1_700_000_000 }),
    take('broken', { text: 'Another', created_at: 'never' }),
  ];
  // The tags, case and spaces of "tagged" don't count, so it stands for the older "old". An
  // unreadable date goes last.
  expect(recentTakes(history).map(({ id }) => id)).toEqual(['tagged', 'designed', 'broken']);
  // 0.4 seconds are raised to 0:01.
  expect([65.4, 0.4, 0, null].map(takeLength)).toEqual(['1:05', '0:01', '', '']);
});
