/*
 * Builds a .deb by laying out a temporary tree as it will lie on the target system and handing it
 * to dpkg-deb. The application goes under PLACE, the entries of FILES go to their own places, and
 * two links point back into PLACE. The tree is removed even when a step fails.
 */
import { execFileSync } from 'node:child_process';
import { cpSync, mkdirSync, mkdtempSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { RECOMMENDED } from '../needs.mjs';

const ARCHITECTURES = { x64: 'amd64', arm64: 'arm64' };
const PLACE = 'usr/lib/ondrelle';
const FILES = [
  ['debian/ondrelle.sh', `${PLACE}/ondrelle`, 0o755],
  // What runs it as root knows it by this place.
  ['debian/install-update.sh', `${PLACE}/install-update`, 0o755],
  ['debian/ondrelle.policy', 'usr/share/polkit-1/actions/com.ondrelle.desktop.policy'],
  ['debian/ondrelle.desktop', 'usr/share/applications/ondrelle.desktop'],
  ['../../src/renderer/public/icon.png', 'usr/share/icons/hicolor/64x64/apps/ondrelle.png'],
];

/**
 * Debian sorts a tilde before the end of a version: 1.2.0-beta.1 becomes 1.2.0~beta.1, which
 * counts as older than 1.2.0.
 */
const control = (version, kibibytes) => `Package: ondrelle
Version: ${version.replace('-', '~')}
Architecture: ${ARCHITECTURES[process.arch]}
Installed-Size: ${kibibytes}
Maintainer: Ondrelle
Section: sound
Priority: optional
Depends: nodejs (>= 20.19), chromium | chromium-browser | google-chrome-stable | microsoft-edge-stable | brave-browser, pkexec | policykit-1
Recommends: ${RECOMMENDED}
Description: speech work on your own machine
 Voices, dubbing, audiobooks, transcripts and dictation.
`;

/** Writes the application that lies in the folder as a package for Debian and Ubuntu. */
export function packDebian(folder, version, file) {
  const root = mkdtempSync(join(tmpdir(), 'ondrelle-debian-'));
  try {
    cpSync(folder, join(root, PLACE), { recursive: true });
    for (const [from, to, mode = 0o644] of FILES) {
      const path = join(root, to);
      mkdirSync(dirname(path), { recursive: true });
      writeFileSync(path, readFileSync(new URL(from, import.meta.url)), { mode });
    }
    mkdirSync(join(root, 'usr/bin'));
    // The target is read from the link's own folder, so it holds wherever the tree lies.
    symlinkSync('../lib/ondrelle/ondrelle', join(root, 'usr/bin/ondrelle'));
    // Where people look for licences.
    mkdirSync(join(root, 'usr/share/doc/ondrelle'), { recursive: true });
    symlinkSync('../../../lib/ondrelle/resources/app/licences.txt', join(root, 'usr/share/doc/ondrelle/copyright'));
    // Measured before DEBIAN is added, so the control file doesn't count. du prints the size, a
    // tab and the path.
    const [size] = execFileSync('du', ['--summarize', '--block-size=1K', root], { encoding: 'utf8' }).split('\t');
    mkdirSync(join(root, 'DEBIAN'));
    writeFileSync(join(root, 'DEBIAN/control'), control(version, size));
    // mkdtemp makes the root private to its owner. The capital X opens folders to all and keeps
    // programs executable without making plain files so.
    execFileSync('chmod', ['-R', 'u=rwX,go=rX', root]);
    execFileSync('dpkg-deb', ['--root-owner-group', '--build', root, file], { stdio: ['ignore', 'ignore', 'inherit'] });
  } finally {
    rmSync(root, { recursive: true, force: true });
  }
}
