/*
 * Checks that cn treats text-page-start as an alignment, not a colour, when it resolves
 * conflicting classes.
 */
import { expect, test } from 'vitest';
import { cn } from '#page/lib/cn.ts';

test('a text keeps its edge whatever colour follows, and gives it up for another one', () => {
  expect(cn('text-page-start', 'text-muted-foreground')).toBe('text-page-start text-muted-foreground');
  expect(cn('text-page-start', 'text-center')).toBe('text-center');
});
