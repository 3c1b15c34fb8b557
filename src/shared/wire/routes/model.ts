/*
 * Tells what models are loading or in memory and frees one by its `{id}`. Only the freeing lacks
 * the `guests` mark.
 */
import type { LoadedModels, ModelStatus, ModelUnloaded } from '../models.ts';
import { gives, route } from '../route.ts';

export const status = route('GET /model/status', {
  summary: 'Whether a model is being loaded',
  guests: true,
  gives: gives<ModelStatus>(),
});

export const loaded = route('GET /model/loaded', {
  summary: 'The models in memory',
  guests: true,
  gives: gives<LoadedModels>(),
});

export const unload = route('POST /model/unload/{id}', {
  summary: 'Free the memory of a model',
  gives: gives<ModelUnloaded>(),
});
