import type { Route } from './http/route.ts';
import { audio } from './areas/audio.ts';
import { engines } from './areas/engines.ts';
import { generate } from './areas/generate.ts';
import { health } from './areas/health.ts';
import { history } from './areas/history.ts';
import { model } from './areas/model.ts';
import { models } from './areas/models.ts';
import { profiles } from './areas/profiles.ts';
import { setup } from './areas/setup.ts';
import { system } from './areas/system.ts';

/** One area for each first part of a path. */
export const areas: readonly (readonly Route[])[] = [
  audio,
  engines,
  generate,
  health,
  history,
  model,
  models,
  profiles,
  setup,
  system,
];
