import type { RunError } from '#main/runtime/runner.ts';

/** Packages print lines of their own while they load: none of them looks like this. */
export const IMPORT_ATTEMPT = 'ONDRELLE_IMPORT=';
const ATTEMPTED = new RegExp(`^${IMPORT_ATTEMPT}(.*)$`, 'gm');

/** For loading what the backend lives from. */
export const IMPORT_TIMEOUT = { timeoutMs: 180_000, timedOut: 'Runtime native import timed out after 180 s' };

export const RUNTIME_IMPORT_MODULES = [
  'fastapi',
  'uvicorn',
  'dedirarur',
  'faster_whisper',
  'sentencepiece',
  'torch',
  'torchaudio',
  'torchvision',
];

/** Loads everything that the backend lives from, and names each module first: a crash leaves no other trace. */
export const RUNTIME_IMPORT_PROBE = `
import importlib
for name in ${JSON.stringify(RUNTIME_IMPORT_MODULES)}:
    print("${IMPORT_ATTEMPT}" + name, flush=True)
    importlib.import_module(name)
`;

/** The module that was loading when this output ended. */
export const lastImportAttempted = (output = ''): string | undefined =>
  [...output.matchAll(ATTEMPTED)].at(-1)?.[1]?.trim() || undefined;

/** The probe's failure, with the module that it stopped at. */
export function importFailure(error: unknown): unknown {
  const { message, code, stdout } = error as RunError;
  const module = lastImportAttempted(stdout);
  if (module === undefined) return error;
  const named = new Error(`${message}; the import check stopped while importing "${module}"`, { cause: error });
  return Object.assign(named, { code, stdout });
}
