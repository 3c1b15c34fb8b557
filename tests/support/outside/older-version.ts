import { copyFileSync, mkdirSync, readFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
// @ts-expect-error Plain JavaScript, since it also runs before anything is installed.
import { makePackage } from '../../../scripts/package/make-package.mjs';
import { makeCertificate } from '../first-start/certificate.ts';
import { linuxRelease, startReleases } from './releases.ts';

const NEWS = `## What is new

- The version number is higher.
- Everything else is **as it was**.
`;

/** Puts an older version into the folder, as somebody has installed it, and publishes a newer one for it. */
export async function prepareOlderVersion(folder: string): Promise<{ program: string; env: Record<string, string> }> {
  const home = join(folder, 'home');
  mkdirSync(home, { recursive: true });
  const certificate = makeCertificate(folder);
  const service = await startReleases(certificate);
  const packageOf = (version: string): string =>
    (makePackage as (folder: string, facts: object) => { files: [string] })(join(folder, 'releases'), {
      version,
      releases: service.addresses,
      speech: false,
    }).files[0];
  service.releases = [linuxRelease('1.1.0', readFileSync(packageOf('1.1.0')), { notes: NEWS })];
  const program = join(folder, 'Ondrelle.AppImage');
  copyFileSync(packageOf('1.0.0'), program);
  console.log(`Version 1.0.0 lies in ${program}, and 1.1.0 is published for it.`);
  return {
    program,
    env: {
      HOME: home,
      NODE_EXTRA_CA_CERTS: certificate.file,
      KESTRANE_BACKEND_CMD: JSON.stringify([process.execPath, resolve('dist/speech/index.js')]),
      KESTRANE_DATA_DIR: join(folder, 'speech'),
      KESTRANE_ENV_FILE: join(folder, 'speech.env'),
      // An installed application takes another cloud only with its whole configuration.
      ONDRELLE_ACCOUNT_CONFIG: readFileSync('config/account.json', 'utf8'),
    },
  };
}
