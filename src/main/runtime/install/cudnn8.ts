import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import * as v from 'valibot';
import { runtimeEnvironment, runtimePython } from '#main/backend/runtime-layout.ts';
import type { DueDownload } from '#main/runtime/download/callbacks.ts';
import type { RuntimeHost } from '#main/runtime/host.ts';
import type { RunError } from '#main/runtime/runner.ts';
import { clearCtranslate2ExecutableStack } from './executable-stack.ts';
import type { PreparedInstallation } from './installation.ts';
import { nvidiaDriverPresent } from './nvidia-driver.ts';
import { probeAnswer } from './probe-answer.ts';
import { sitePackages } from './site-packages.ts';
import type { TorchBuild } from './torch-build.ts';

const PREFIX = 'ONDRELLE_CUDNN8_PROBE=';
const LIBRARIES = 5;
const COMPAT_FOLDER = 'cudnn8_compat';
/** Its size only has to be near. */
const CUDNN8: DueDownload = { name: 'nvidia-cudnn-cu12', bytes: 700e6 };
const runtimeFacts = v.object({
  device: v.picklist(['cuda', 'hip', 'none', 'unknown']),
  sitePackages: v.pipe(v.string(), v.nonEmpty()),
});

const KNOWN_DEVICE: Record<TorchBuild, string> = { default: '', cpu: 'none', rocm: 'hip', 'windows-rocm': 'hip' };
const ASK_TORCH = `
try:
    import torch
    device = "hip" if torch.version.hip else "cuda" if torch.cuda.is_available() else "none"
except Exception:
    device = "unknown"
`;

/** Ends at once after its answer: a driver that crashes while the interpreter closes must not spoil it. */
const probe = (build: TorchBuild) => `
import json, os, sys, sysconfig
device = "${KNOWN_DEVICE[build]}"
${build === 'default' ? ASK_TORCH : ''}
print("${PREFIX}" + json.dumps({"device": device, "sitePackages": sysconfig.get_path("purelib")}), flush=True)
os._exit(0)
`;

/**
 * Makes the transcription engine load: on NVIDIA's cards it needs older cuDNN libraries beside those of PyTorch, and on
 * Linux its own library asks for more than a hardened system gives.
 */
export async function ensureCudnn8Compat(
  { host, sources, project, run, env, signal, build, downloads }: PreparedInstallation,
  uv: string,
): Promise<void> {
  if (host.platform === 'darwin') return;
  const python = runtimePython(project, host.platform);
  const output = await run(python, ['-c', probe(build)], project, env, { quiet: true }).catch(
    (error: RunError) => error.stdout ?? '',
  );
  signal.throwIfAborted();
  const found = probeAnswer(output, PREFIX, runtimeFacts);
  if (!found) return;
  await clearCtranslate2ExecutableStack(found.sitePackages, host.platform);
  signal.throwIfAborted();
  const compatDir = join(found.sitePackages, COMPAT_FOLDER);
  if (found.device !== 'cuda' || (await hasCudnn8Libraries(compatDir, host.platform))) return;
  const target = ['--no-deps', '--target', compatDir, '--python', python];
  downloads.step([CUDNN8], []);
  await run(uv, ['pip', 'install', ...target, `${CUDNN8.name}==${sources.cudnn8Version}`], project, env);
  signal.throwIfAborted();
  if (!(await hasCudnn8Libraries(compatDir, host.platform))) {
    throw new Error('CUDA transcription compatibility libraries did not install completely.');
  }
}

/** What will most likely have to be downloaded for it. Only PyTorch can say whether the card works. */
export async function missingCudnn8(host: RuntimeHost, project: string, build: TorchBuild): Promise<DueDownload[]> {
  if (build !== 'default' || !nvidiaDriverPresent(host)) return [];
  for (const folder of await sitePackages(runtimeEnvironment(project))) {
    if (await hasCudnn8Libraries(join(folder, COMPAT_FOLDER), host.platform)) return [];
  }
  return [CUDNN8];
}

async function hasCudnn8Libraries(compatDir: string, platform: NodeJS.Platform): Promise<boolean> {
  const windows = platform === 'win32';
  const library = windows ? /^cudnn.*64_8\.dll$/ : /^libcudnn.*\.so\.8$/;
  const names = await readdir(join(compatDir, 'nvidia/cudnn', windows ? 'bin' : 'lib')).catch(() => []);
  return names.filter((name) => library.test(name)).length >= LIBRARIES;
}
