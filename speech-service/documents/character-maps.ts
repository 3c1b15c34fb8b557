import { readdirSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';

/** Where systems keep them, in a folder for each script. */
const FOLDER = '/usr/share/poppler/cMap';

/** What fonts of East Asia need to tell their letters. Whoever makes one hears by `missed` of maps that aren't there. */
export const characterMaps = (missed: () => void) =>
  class {
    async fetch({ kind, filename }: { kind: string; filename: string }): Promise<Uint8Array> {
      try {
        const scripts = readdirSync(FOLDER, { withFileTypes: true }).filter((entry) => entry.isDirectory());
        return await Promise.any(
          scripts.map(async ({ name }) => new Uint8Array(await readFile(join(FOLDER, name, filename)))),
        );
      } catch (error) {
        if (kind === 'cMapUrl') missed();
        throw error;
      }
    }
  };
