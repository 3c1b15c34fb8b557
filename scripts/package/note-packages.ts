import { existsSync } from 'node:fs';
import { relative } from 'node:path';
import type { Plugin } from 'vite';

/**
 * Lists the packages that are in a part of the application, for their licences, and what lies beside their files about
 * others that these hold.
 */
export const notePackages: Plugin = {
  name: 'note-packages',
  apply: 'build',
  generateBundle(_, bundle) {
    const files = Object.values(bundle).flatMap((file) =>
      file.type === 'chunk' ? file.moduleIds : file.originalFileNames.map((name) => name.replace(/^(\.\.\/)+/, '')),
    );
    // Styles are put together without a trace of their files, but for what these say of themselves.
    const styles = Object.values(bundle).flatMap((file) =>
      file.type === 'asset' && file.fileName.endsWith('.css')
        ? [...String(file.source).matchAll(/\/\*! (\S+) v\d/g)].map(([, name]) => `node_modules/${name}/index.css`)
        : [],
    );
    const inPackages = [...files, ...styles].flatMap((file) => {
      const [path, folder] = /^(?!\0)(.*node_modules\/(?:@[^/]+\/)?[^/]+)\/[^?]+/.exec(file) ?? [];
      return path && folder ? [{ path: relative('', path), folder: relative('', folder) }] : [];
    });
    const once = (paths: string[]) => [...new Set(paths)].sort();
    const packages = once(inPackages.map(({ folder }) => folder));
    const notices = once(inPackages.map(({ path }) => `${path}.LICENSE.txt`)).filter((path) => existsSync(path));
    this.emitFile({ type: 'asset', fileName: 'packages.json', source: JSON.stringify({ packages, notices }) });
  },
};
