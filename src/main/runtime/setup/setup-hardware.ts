/*
 * Tells which PyTorch build an installation on this machine would take and, for Metal and CUDA,
 * the name of the chip or card. The platform is judged first, then the variant, and nvidia-smi is
 * asked last, for the CUDA answer alone. A caller can replace each of the three probes, and the
 * defaults ask the real machine.
 */
import { cpus } from 'node:os';
import { runProbe } from '#main/diagnostics/install-doctor.ts';
import type { RuntimeHost } from '#main/runtime/host.ts';
import { nvidiaDriverPresent } from '#main/runtime/install/nvidia-driver.ts';
import { resolveTorchVariant } from '#main/runtime/install/torch-variant.ts';
import type { SetupHardware } from '#shared/wire/backend.ts';

const MAX_NAME = 60;
const NAME_QUERY_MS = 3000;

interface HardwareProbe {
  processor: () => string | undefined;
  hasNvidia: () => boolean;
  /** One name in a line. */
  gpuNames: () => Promise<string>;
}

/**
 * Takes the first line that is not blank, so of two cards only the first is named. Control
 * characters go before spaces are joined: a tab inside a name vanishes and leaves no space.
 */
const cleanName = (text = '') =>
  text
    .split(/\r?\n/)
    .find((line) => line.trim())
    // oxlint-disable-next-line no-control-regex
    ?.replace(/[\0-\x1f]/g, '')
    .trim()
    .replace(/\s+/g, ' ')
    .slice(0, MAX_NAME);

/** What an installation will pick for this machine; undefined when nothing can be said. */
export async function detectSetupHardware(
  host: RuntimeHost,
  {
    processor = () => cpus()[0]?.model,
    hasNvidia = () => nvidiaDriverPresent(host),
    gpuNames = () =>
      runProbe('nvidia-smi', ['--query-gpu=name', '--format=csv,noheader'], { timeoutMs: NAME_QUERY_MS }),
  }: Partial<HardwareProbe> = {},
): Promise<SetupHardware | undefined> {
  const { platform, arch } = host;
  const named = (build: SetupHardware['build'], text: string | undefined) => {
    const gpu = cleanName(text);
    return { build, ...(gpu && { gpu }) };
  };
  if (platform === 'darwin') return arch === 'arm64' ? named('metal', processor()) : undefined;
  if (platform !== 'linux' && platform !== 'win32') return undefined;
  try {
    const { variant, explicit } = resolveTorchVariant(host, hasNvidia);
    if (variant === 'rocm') return { build: 'rocm' };
    if (variant === 'cpu') {
      const inferred = platform === 'win32' && arch === 'arm64' ? 'windows_arm' : 'no_nvidia';
      return { build: 'cpu', reason: explicit ? 'explicit' : inferred };
    }
    // Stands after the rocm and cpu cases, so an arm64 Linux machine that gets the CPU build still
    // has an answer.
    if (platform === 'linux' && arch !== 'x64') return undefined;
  } catch {
    return undefined;
  }
  // A failed query becomes an empty text, which costs the name but not the build.
  return named('cuda', await gpuNames().catch(() => ''));
}
