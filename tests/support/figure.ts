import { expect, test } from 'vitest';

export type Limit = { atMost: number } | { atLeast: number };

declare module 'vitest' {
  interface TaskMeta {
    figure?: { value: number; limit: Limit };
  }
}

/**
 * One line of the table that `npm run bench` prints. What is measured must give a ratio of two things taken in the
 * same run: seconds and megabytes alone say more about the machine than about the application.
 */
export function figure(name: string, limit: Limit, measure: () => Promise<number>): void {
  test(name, async ({ task }) => {
    const value = await measure();
    task.meta.figure = { value, limit };
    if ('atMost' in limit) expect(value).toBeLessThanOrEqual(limit.atMost);
    else expect(value).toBeGreaterThanOrEqual(limit.atLeast);
  });
}

export function median(values: readonly number[]): number {
  const sorted = values.toSorted((one, other) => one - other);
  const middle = sorted.length >> 1;
  return sorted.length % 2 ? sorted[middle]! : (sorted[middle - 1]! + sorted[middle]!) / 2;
}
