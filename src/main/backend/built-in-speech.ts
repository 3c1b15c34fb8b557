import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { Build } from '#main/life/build-facts.ts';
import type { BackendPlaces } from './data-directory.ts';
import { parseBackendCmdOverride } from './spawn-plan.ts';

export interface BuiltInSpeech {
  command: string[];
  places: BackendPlaces;
}

/**
 * Speech comes from the small service of this build, unless the release or the environment names another backend. It keeps
 * to a data folder and settings of its own, and never opens those of a full backend. None of this enters the host's
 * environment: a relaunched application would take it for the user's choice.
 */
export function builtInSpeech(
  { folders }: Pick<Build, 'folders'>,
  userData: string,
  env: NodeJS.ProcessEnv,
): BuiltInSpeech | undefined {
  const program = join(folders.speech, 'index.js');
  if (parseBackendCmdOverride(env['KESTRANE_BACKEND_CMD']) || !existsSync(program)) return undefined;
  return {
    command: [process.execPath, program],
    places: { dataDir: join(userData, 'speech'), envFile: join(userData, 'speech.env') },
  };
}
