import os from 'node:os';
import { dirname } from 'node:path';
import { atMost } from '#node/at-most.ts';
import { freeBytes, isFile } from '#main/files/facts.ts';
import type { GpuDevice } from '#shell/port.ts';
import type { HostSnapshot } from '#shared/wire/backend.ts';
import { GIB } from '#shared/utils/sizes.ts';

const FACT_MS = 1500;

const oneDecimal = (value: number) => Math.round(value * 10) / 10;

/** A fact that fails or takes too long is unknown. */
const orNull = async <Fact>(fact: Promise<Fact>): Promise<Fact | null> =>
  (await atMost(FACT_MS, fact).catch(() => undefined)) ?? null;

/** Free space for a folder that need not exist yet, in GiB. */
export async function freeGb(path: string): Promise<number | null> {
  for (let folder = path; ; folder = dirname(folder)) {
    try {
      return oneDecimal((await freeBytes(folder)) / GIB);
    } catch (error) {
      const { code } = error as NodeJS.ErrnoException;
      if ((code !== 'ENOENT' && code !== 'ENOTDIR') || dirname(folder) === folder) return null;
    }
  }
}

/** What about a path makes starts fail, in fixed words: a report carries these and never the path. */
export function pathRiskFlags(path: string, platform: NodeJS.Platform): string[] {
  const flags: [string, boolean][] = [
    ['onedrive', /onedrive/i.test(path)],
    // oxlint-disable-next-line no-control-regex
    ['non-ascii', /[^\u0000-\u007f]/.test(path)],
    ['spaces', /\s/.test(path)],
  ];
  if (platform === 'win32') {
    const system = /[\\/]windows[\\/]system32(?:[\\/]|$)/i.test(path);
    flags.push(
      ['network-share', path.startsWith('\\\\')],
      ['system32', system],
      ['program-files', !system && /[\\/]program files/i.test(path)],
      ['long-path', path.length > 180],
    );
  }
  return flags.filter(([, applies]) => applies).map(([flag]) => flag);
}

/** The device in use, or else the first. */
export function describeGpu(devices: readonly GpuDevice[]): string | null {
  const device = devices.find(({ active }) => active) ?? devices[0];
  if (!device) return null;
  const driver = device.driverVersion ? ` driver ${device.driverVersion}` : '';
  return `vendor 0x${device.vendorId.toString(16)} device 0x${device.deviceId.toString(16)}${driver}`;
}

export interface SnapshotSources {
  project: string;
  /** Undefined: there is none. */
  interpreter: string | undefined;
  findUv: () => Promise<string | undefined>;
  gpu: () => Promise<GpuDevice[]>;
}

/** The machine, as far as it matters when speech doesn't start. Never fails and never waits long. */
export async function collectHostSnapshot({
  project,
  interpreter,
  findUv,
  gpu,
}: SnapshotSources): Promise<HostSnapshot> {
  const [diskFreeGb, gpuText, pythonPresent, uvPresent] = await Promise.all([
    orNull(freeGb(project)),
    orNull(gpu().then(describeGpu)),
    interpreter === undefined ? false : orNull(isFile(interpreter)),
    orNull(findUv().then((path) => path !== undefined)),
  ]);
  return {
    os: `${process.platform} ${os.version()} (${os.release()})`,
    arch: process.arch,
    cpu: os.cpus()[0]?.model.trim() || null,
    ramGb: oneDecimal(os.totalmem() / GIB),
    diskFreeGb,
    gpu: gpuText,
    runtime: { pythonPresent, uvPresent, pathFlags: pathRiskFlags(project, process.platform) },
  };
}
