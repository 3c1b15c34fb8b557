const reads = new Set<() => Promise<unknown>>();

/** A part of the shell that the start does without. */
export function lateModule<Module>(load: () => Promise<Module>): () => Promise<Module> {
  let module: Promise<Module> | undefined;
  const read = () =>
    (module ??= load().catch((error: unknown) => {
      // What kept it from being read may have passed.
      module = undefined;
      throw error;
    }));
  reads.add(read);
  return read;
}

/** For once a window stands: from then on, an update may take the files away under the running application. */
export function readLateModules(): void {
  for (const read of reads) read().catch(() => {});
}
