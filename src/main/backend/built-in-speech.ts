import { join } from 'node:path';
import type { Build } from '#main/life/build-facts.ts';
import type { BackendPlaces } from './data-directory.ts';
import { parseBackendCmdOverride } from './spawn-plan.ts';

export interface BuiltInSpeech {
  command: string[];
  places: BackendPlaces;
}

/**
 * Outside a release speech comes from the small service of this build, unless the environment names a backend. It keeps
 * to a data folder and settings of its own, and never opens those of a full backend. None of this enters the host's
 * environment: a relaunched application would take it for the user's choice.
 */
export const builtInSpeech = (
  { facts, folders }: Build,
  userData: string,
  env: NodeJS.ProcessEnv,
): BuiltInSpeech | undefined =>
  facts.packaged || parseBackendCmdOverride(env['KESTRANE_BACKEND_CMD'])
    ? undefined
    : {
        command: [process.execPath, join(folders.speech, 'index.js')],
        places: { dataDir: join(userData, 'speech'), envFile: join(userData, 'speech.env') },
      };
