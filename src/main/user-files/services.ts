/*
 * Connects the file handlers, the book copies and the answer to file fields with a host. Both
 * returned parts share one variable: starting `files` fills it, and `picked` hands it out, so
 * `picked` gives undefined before that start.
 */
import { join } from 'node:path';
import { distributionProfile } from '#main/distribution.ts';
import type { Host } from '#main/life/host.ts';
import type { Services } from '#main/life/services.ts';
import { bookCopyHandlers } from './book-copies.ts';
import { fileFieldAnswer } from './file-fields.ts';
import { type FileBackend, fileHandlers } from './file-handlers.ts';
import { type PickedFiles, restoreScopedFiles, UNSCOPED_FILES } from './scoped-access.ts';

/** Answers the page's requests around the user's files, and holds on to what the user picks, for every service. */
export function fileServices(backend: () => FileBackend): {
  picked: () => PickedFiles;
  services: Pick<Services, 'files'>;
} {
  let picked: PickedFiles;
  return {
    picked: () => picked,
    services: {
      files(host) {
        const { shell, bridge, build } = host;
        picked = pickedFiles(host);
        shell.answerFileFields(fileFieldAnswer(shell));
        const off = bridge.register({
          files: fileHandlers({ shell, backend, picked, wordWorker: join(build.folders.workers, 'word.js') }),
          books: bookCopyHandlers(join(shell.app.path('userData'), 'saved-books')),
        });
        return () => {
          // The handlers go first, so that no new request takes up access after the held access
          // has ended.
          off();
          picked.close();
        };
      },
    },
  };
}

function pickedFiles({ shell, build }: Host): PickedFiles {
  const { scopedAccess } = shell.desktop;
  const scoped = build.facts.packaged && distributionProfile(build.facts.distribution).fileAccess === 'sandbox-scoped';
  // Scoped access needs a packaged build, the sandbox profile and a shell that offers it.
  // Otherwise retaining does nothing and operations simply run.
  if (!scoped || !scopedAccess) return UNSCOPED_FILES;
  return restoreScopedFiles(join(shell.app.path('userData'), 'security-scoped-directories.json'), scopedAccess);
}
