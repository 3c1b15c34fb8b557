import { cpSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
// @ts-expect-error Plain JavaScript, since it also runs before anything is installed.
import { layOutInstalled } from '../../../scripts/build.mjs';
import type { StandIns } from './stand-ins.ts';

/** An installed application: its entry file, and what it must be started with to meet the stand-ins. */
export interface PackagedApplication {
  script: string;
  env: Record<string, string>;
}

/** Lays the application out in the folder as an installation has it, with the backend's sources beside it. */
export function packageApplication(folder: string, outside: StandIns): PackagedApplication {
  const resources = join(folder, 'resources');
  (layOutInstalled as (folder: string, facts: object) => void)(join(resources, 'app'), { speech: false });
  cpSync(outside.bundle, resources, { recursive: true });
  const sources = join(folder, 'sources.json');
  writeFileSync(sources, JSON.stringify(outside.sources));
  return {
    script: join(resources, 'app/main/index.js'),
    env: { ...outside.env, ONDRELLE_RUNTIME_SOURCES: sources },
  };
}
