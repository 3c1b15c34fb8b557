import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { allRoutes } from '#speech/routes.ts';
import { expect, test } from 'vitest';

const ROWS = join(import.meta.dirname, '../../src/shared/wire/routes');

test('whatever the page can ask for is served, and by one handler', async () => {
  const files = (await readdir(ROWS, { recursive: true })).filter((name) => name.endsWith('.ts'));
  const rows = files.map((name) => import(join(ROWS, name)) as Promise<Record<string, { place?: string }>>);
  // Sockets have no place: the type check wants a talk for each.
  const asked = (await Promise.all(rows)).flatMap((file) => Object.values(file).flatMap(({ place = [] }) => place));
  const served = allRoutes.flat().map(({ method, path }) => `${method} ${path}`);
  // The description of all the others is added last.
  expect([...served, 'GET /openapi.json'].toSorted()).toEqual(asked.toSorted());
});
