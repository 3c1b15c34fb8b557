import type { RunError } from '#main/runtime/runner.ts';

const ATTEMPT = 'ONDRELLE_IMPORT=';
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
    print("${ATTEMPT}" + name, flush=True)
    importlib.import_module(name)
`;

/** The module that was loading when this output ended. */
export function lastImportAttempted(output: string | undefined): string | undefined {
  const line = output?.split(/\r?\n/).findLast((text) => text.startsWith(ATTEMPT));
  return line?.slice(ATTEMPT.length).trim() || undefined;
}

/** The probe's failure, with the module that it stopped at. */
export function importFailure(error: unknown): unknown {
  const { message, code, stdout } = error as RunError;
  const module = lastImportAttempted(stdout);
  if (module === undefined) return error;
  const named = new Error(`${message}; the import check stopped while importing "${module}"`, { cause: error });
  return Object.assign(named, { code, stdout });
}
