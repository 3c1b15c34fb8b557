import { createHash } from 'node:crypto';
import { chmodSync, mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { RuntimeSources } from '#main/life/runtime-sources.ts';
import { writeBundle } from './bundle.ts';
import { makeCertificate, type Certificate } from './certificate.ts';
import { startIndex, type IndexServer } from './index-server.ts';
import { makeWheels, type Wheel } from './wheels.ts';

export interface StandIns {
  index: IndexServer;
  wheels: readonly Wheel[];
  /** The backend's sources. */
  bundle: string;
  /** A uv for machines that have one. */
  uv: string;
  certificate: Certificate;
  sources: RuntimeSources;
  /** For the host and all that it starts. */
  env: Record<string, string>;
  close(): Promise<void>;
}

const program = (script: string) => `#!/bin/sh\nexec '${process.execPath}' '${script}' "$@"\n`;

export interface StandInOptions {
  /** Makes the packages smaller than those that are good to watch. */
  scale?: number;
  port?: number;
  /** Where packages come from. "packages.test" is found by a proxy alone. */
  host?: string;
}

/** Everything outside that a first start meets, on this machine. */
export async function startStandIns(
  folder: string,
  { scale = 1, port = 0, host = '127.0.0.1' }: StandInOptions = {},
): Promise<StandIns> {
  mkdirSync(join(folder, 'bin'), { recursive: true });
  const certificate = makeCertificate(folder);
  const wheels = makeWheels(scale);
  const uv = join(folder, 'bin/uv');
  writeFileSync(uv, program(join(import.meta.dirname, 'uv.mjs')));
  chmodSync(uv, 0o755);
  const installer = `mkdir -p "$UV_UNMANAGED_INSTALL" && cp '${uv}' "$UV_UNMANAGED_INSTALL/uv"\n`;

  const listings = wheels
    .filter(({ path }) => path.startsWith('/whl/cpu/'))
    .map(({ name, path, sha256, size }) => [
      `/whl/cpu/${name}/`,
      `<a href="${path.replaceAll('+', '%2B')}#sha256=${sha256}" data-size="${size}">${name}</a>`,
    ]);
  const files = { '/': 'Welcome.', '/uv/0.12.13/install.sh': installer, ...Object.fromEntries(listings) };
  const index = await startIndex(certificate, wheels, files, port);
  // Two names of one server, so that a person can see where a package comes from.
  const [packages, torch] = [host, host === '127.0.0.1' ? 'localhost' : host].map(
    (name) => `https://${name}:${index.port}`,
  ) as [string, string];
  const bundle = join(folder, 'bundle');
  writeBundle(bundle, wheels, { packages, torch });
  return {
    index,
    wheels,
    bundle,
    uv,
    certificate,
    env: { NODE_EXTRA_CA_CERTS: certificate.file, SSL_CERT_FILE: certificate.file },
    sources: {
      uvVersion: '0.12.13',
      uvInstallers: packages,
      uvInstallerSh: createHash('sha256').update(installer).digest('hex'),
      uvInstallerPs1: '',
      packageFiles: `${packages}/packages/`,
      packageFilesMirror: `${torch}/pypi/packages/`,
      packageIndexMirror: `${torch}/pypi/simple/`,
      interpreterMirror: `${torch}/interpreters/`,
      regionProbe: `${packages}/`,
      regionProbeMirror: `${torch}/none`,
      torchCpuIndex: `${torch}/whl/cpu`,
      torchRocmIndex: `${torch}/whl/rocm7.1`,
      windowsRocmHosts: 'localhost',
      torchVersion: '2.10.0',
      torchaudioVersion: '2.10.0',
      torchvisionVersion: '0.25.0',
      cudnn8Version: '8.9.7.29',
    },
    close: () => index.close(),
  };
}
