import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { Build } from '#main/life/build-facts.ts';
import type { BackendPlaces } from './data-directory.ts';
import { KnownDataFolder } from './known-data-folder.ts';
import { backendCheckout } from './python-backend.ts';
import { parseBackendCmdOverride } from './spawn-plan.ts';

export interface BuiltInSpeech {
  command: string[];
  places: BackendPlaces;
}

/** Where its data was last moved to. An earlier release may have noted that of a full backend, which has a database. */
export function movedSpeechData(userData: string): string | undefined {
  const moved = new KnownDataFolder(userData).lostSetting;
  return moved !== undefined && existsSync(join(moved, 'kestrane.db')) ? undefined : moved;
}

/**
 * Speech comes from the small service of this build, unless the release or the environment names another backend, or the
 * checkout holds one. It keeps to a data folder and settings of its own, and never opens those of a full backend. None of
 * this enters the host's environment: a relaunched application would take it for the user's choice.
 */
export function builtInSpeech(
  build: Pick<Build, 'folders' | 'resources'>,
  userData: string,
  env: NodeJS.ProcessEnv,
): BuiltInSpeech | undefined {
  const program = join(build.folders.speech, 'index.js');
  if (parseBackendCmdOverride(env['KESTRANE_BACKEND_CMD']) || backendCheckout(build)) return undefined;
  if (!existsSync(program)) return undefined;
  return {
    command: [process.execPath, program],
    places: { dataDir: join(userData, 'speech'), envFile: join(userData, 'speech.env') },
  };
}
