import { join } from 'node:path';
import type { Weights } from '../native/program.ts';
import type { Model } from './catalogue.ts';
import type { Shelf } from './shelf.ts';

/** What runs a model, once all of its files lie in its folder, whoever has put them there. */
function weightsIn(shelf: Shelf, model: Model, runner: Model['listener']): Weights | undefined {
  if (!runner || !shelf.has(model)) return undefined;
  const folder = shelf.folderOf(model.repo_id);
  const files = Object.fromEntries(Object.entries(runner.files).map(([part, name]) => [part, join(folder, name)]));
  return { id: model.repo_id, engine: runner.engine, files };
}

/** Of a model that understands speech. */
export const findListenerFiles = (shelf: Shelf, model: Model): Weights | undefined =>
  weightsIn(shelf, model, model.listener);

/** Of one that tells speakers apart. */
export const findDiariserFiles = (shelf: Shelf, model: Model): Weights | undefined =>
  weightsIn(shelf, model, model.diariser);

/** Of one that speaks. */
export const findSpeakerFiles = (shelf: Shelf, model: Model): Weights | undefined =>
  weightsIn(shelf, model, model.speaker);
