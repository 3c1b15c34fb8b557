import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { Weights } from '../native/program.ts';
import type { Model } from './catalogue.ts';
import type { Shelf } from './shelf.ts';

/** What runs a model that understands speech, once all of its files lie in its folder, whoever has put them there. */
export function findListenerFiles(shelf: Shelf, { repo_id, listener }: Model): Weights | undefined {
  if (!listener) return undefined;
  const folder = shelf.folderOf(repo_id);
  const files = Object.fromEntries(Object.entries(listener.files).map(([part, name]) => [part, join(folder, name)]));
  return Object.values(files).every((path) => existsSync(path))
    ? { id: repo_id, engine: listener.engine, files }
    : undefined;
}

export const isThere = (shelf: Shelf, model: Model): boolean =>
  shelf.has(model.repo_id) || findListenerFiles(shelf, model) !== undefined;

/** The same of a model that tells speakers apart. */
export const findDiariserFiles = (shelf: Shelf, model: Model): Weights | undefined =>
  findListenerFiles(shelf, { ...model, listener: model.diariser });
