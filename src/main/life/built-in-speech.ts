import { join } from 'node:path';
import type { Shell } from '#shell/port.ts';
import type { Build } from './build-facts.ts';

/**
 * Outside a release speech comes from the small service of this build, unless the environment names a backend. It
 * keeps to a data folder of its own and never opens that of a full backend.
 */
export function offerBuiltInSpeech({ facts, folders }: Build, shell: Shell, env = process.env): void {
  if (facts.packaged || env['KESTRANE_BACKEND_CMD']) return;
  env['KESTRANE_BACKEND_CMD'] = JSON.stringify([process.execPath, join(folders.speech, 'index.js')]);
  env['KESTRANE_DATA_DIR'] ||= join(shell.app.path('userData'), 'speech');
}
