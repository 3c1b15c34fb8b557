import { relative } from 'node:path';
import type { Plugin } from 'vite';

/** Lists the packages that are in a part of the application, for their licences. */
export const notePackages: Plugin = {
  name: 'note-packages',
  apply: 'build',
  generateBundle(_, bundle) {
    const files = Object.values(bundle).flatMap((file) =>
      file.type === 'chunk' ? file.moduleIds : file.originalFileNames.map((name) => name.replace(/^(\.\.\/)+/, '')),
    );
    const folders = files.flatMap((file) => /^(?!\0).*node_modules\/(?:@[^/]+\/)?[^/]+(?=\/)/.exec(file)?.[0] ?? []);
    const packages = [...new Set(folders.map((folder) => relative('', folder)))].sort();
    this.emitFile({ type: 'asset', fileName: 'packages.json', source: JSON.stringify(packages) });
  },
};
