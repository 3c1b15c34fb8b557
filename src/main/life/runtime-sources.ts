/**
 * Everything that an installation of the speech runtime fetches from outside, and what it must be. A release is built
 * with a file of these settings; versions that it doesn't name are those that this code was made for.
 */
export interface RuntimeSources {
  uvVersion: string;
  /** Serves uv's own installers, below `/uv/VERSION/`. */
  uvInstallers: string;
  /** SHA-256 of the installer for Windows and of the one for every other system. */
  uvInstallerPs1: string;
  uvInstallerSh: string;

  /** What every address of a package's file in the lock begins with. */
  packageFiles: string;
  /** The same files, served in another region; and the index that lists them there. */
  packageFilesMirror: string;
  packageIndexMirror: string;
  /** Put before the addresses from which uv fetches interpreters, where those can't be reached. */
  interpreterMirror: string;
  /** The same page twice, directly and through the mirror above: which one answers first decides the region. */
  regionProbe: string;
  regionProbeMirror: string;

  torchCpuIndex: string;
  torchRocmIndex: string;
  /** Names the hosts of the builds for AMD's cards on Windows, for people to read. */
  windowsRocmHosts: string;
  torchVersion: string;
  torchaudioVersion: string;
  torchvisionVersion: string;
  /** For transcription on NVIDIA's cards. */
  cudnn8Version: string;
}

const VERSIONS = {
  uvVersion: '0.12.13',
  torchVersion: '2.10.0',
  torchaudioVersion: '2.10.0',
  torchvisionVersion: '0.25.0',
  cudnn8Version: '8.9.7.29',
} satisfies Partial<RuntimeSources>;

const REQUIRED = [
  'uvInstallers',
  'uvInstallerPs1',
  'uvInstallerSh',
  'packageFiles',
  'packageFilesMirror',
  'packageIndexMirror',
  'interpreterMirror',
  'regionProbe',
  'regionProbeMirror',
  'torchCpuIndex',
  'torchRocmIndex',
  'windowsRocmHosts',
] as const satisfies readonly Exclude<keyof RuntimeSources, keyof typeof VERSIONS>[];

/** Undefined for a build without such settings: it can't install a runtime by itself. */
export function readRuntimeSources(settings: object | undefined): RuntimeSources | undefined {
  if (!settings) return undefined;
  const sources = { ...VERSIONS, ...settings } as RuntimeSources;
  const missing = REQUIRED.filter((name) => typeof sources[name] !== 'string');
  if (missing.length > 0) throw new TypeError(`The settings for installing the runtime lack ${missing.join(', ')}.`);
  return sources;
}
