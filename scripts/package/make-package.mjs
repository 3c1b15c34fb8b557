import { execFileSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { copyFileSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { brotliCompressSync, constants } from 'node:zlib';
import { layOutInstalled } from '../build.mjs';
import { packDebian } from './pack-debian.mjs';

const digest = (algorithm, encoding, bytes) => createHash(algorithm).update(bytes).digest(encoding);

/** One file that unpacks and starts whatever lies in the folder. To make it as small as can be takes minutes. */
export function packFolder(folder, version, { smallest = false } = {}) {
  const list = 'find . -type f ! -path ./files -print0 | sort -z | xargs -0 b2sum > files';
  execFileSync('sh', ['-c', list], { cwd: folder });
  // The same content makes the same file, whenever and by whomever it is packed.
  const sameAlways = ['--sort=name', '--mtime=@0', '--owner=0', '--group=0', '--numeric-owner'];
  const files = execFileSync('tar', ['-c', ...sameAlways, '-C', folder, '.'], { maxBuffer: 1 << 30 });
  const params = {
    [constants.BROTLI_PARAM_QUALITY]: smallest ? constants.BROTLI_MAX_QUALITY : 4,
    [constants.BROTLI_PARAM_LGWIN]: constants.BROTLI_MAX_WINDOW_BITS,
  };
  const content = brotliCompressSync(files, { params });
  const script = readFileSync(new URL('start.sh', import.meta.url), 'utf8');
  const start = script
    .replace('@VERSION@', version)
    .replace('@SHA256@', digest('sha256', 'hex', content))
    .replace('@LINES@', String(script.split('\n').length - 1));
  return Buffer.concat([Buffer.from(start), content]);
}

/**
 * Makes what a release publishes for Linux: the application as one file, on request also as a package for Debian, and the
 * manifest by which others update to them. `releases` holds the addresses where the application itself looks for updates;
 * without them it doesn't.
 */
export function makePackage(folder, { releases, notes, debian = false, ...facts }) {
  const { version } = facts;
  for (const name of releases ? ['api', 'downloads'] : []) {
    if (!String(releases[name]).startsWith('https://')) throw new Error(`The release service has no secure "${name}".`);
  }
  const stage = mkdtempSync(join(tmpdir(), 'ondrelle-package-'));
  try {
    layOutInstalled(join(stage, 'resources/app'), facts);
    copyFileSync(new URL('../require-node.cjs', import.meta.url), join(stage, 'require-node.cjs'));
    if (releases) writeFileSync(join(stage, 'resources/app-update.yml'), JSON.stringify(releases, null, 2));
    mkdirSync(folder, { recursive: true });
    const name = `Ondrelle-${version}-linux-${process.arch}`;
    const files = [`${name}.AppImage`];
    if (debian) {
      files.push(`${name}.deb`);
      packDebian(stage, version, join(folder, `${name}.deb`));
    }
    writeFileSync(
      join(folder, `${name}.AppImage`),
      packFolder(stage, version, { smallest: facts.testable === false }),
      { mode: 0o755 },
    );

    const channel = version.includes('-beta.') ? 'beta' : 'stable';
    const manifest = join(folder, `electron-${channel}-linux-${process.arch}-linux.yml`);
    // Every JSON text is a YAML text too.
    const about = {
      version,
      files: files.map((url) => {
        const bytes = readFileSync(join(folder, url));
        return { url, sha512: digest('sha512', 'base64', bytes), size: bytes.length };
      }),
      path: files[0],
      releaseNotes: notes,
    };
    writeFileSync(manifest, `${JSON.stringify(about, null, 2)}\n`);
    return { files: files.map((file) => join(folder, file)), manifest };
  } finally {
    rmSync(stage, { recursive: true, force: true });
  }
}
