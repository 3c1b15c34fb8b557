import { runtimePython, runtimeTorchWheels } from '#main/backend/runtime-layout.ts';
import { prefetchIndexedWheels, type LocalPackage } from '#main/runtime/download/index-prefetch.ts';
import { errorSummary } from '#main/runtime/download/transient-download.ts';
import { GIB } from '#shared/utils/sizes.ts';
import type { PreparedInstallation } from './installation.ts';
import { cpuTorchInstallArgs, cpuTorchPackages, reinstall } from './torch-build.ts';

/** What the build takes when it is unpacked, and more. */
const UNPACKED_BYTES = GIB;

/**
 * Brings the build for machines without a card. It is fetched ahead, since uv begins a download anew whenever it is cut
 * off, and shows nothing of it. What uv installs from a file it doesn't find in its cache again: the files are kept.
 */
export async function installCpuTorch(
  installation: PreparedInstallation,
  {
    uv,
    pythonRequest,
    repair,
    fetching,
  }: {
    uv: string;
    pythonRequest: string;
    /** Packages that are there and don't load. */
    repair: readonly string[];
    fetching: (step: () => Promise<unknown>) => Promise<unknown>;
  },
): Promise<void> {
  const { host, sources, project, run, signal, env, downloads } = installation;
  const install = ['pip', 'install', '--python', runtimePython(project, host.platform)];
  const local = await prefetchIndexedWheels({
    ...installation,
    uv,
    folder: runtimeTorchWheels(project),
    pythonRequest,
    installArgs: [...install, ...cpuTorchInstallArgs(sources, [])],
    index: sources.torchCpuIndex,
    packages: cpuTorchPackages(sources),
    anew: repair,
    reserveBytes: UNPACKED_BYTES,
    callbacks: downloads,
  });
  let broken = repair;
  // Without the large one, uv would say that all is here before it fetches that.
  if (local.some(({ name }) => name === 'torch')) {
    try {
      await run(uv, [...install, ...localInstallArgs(local, repair)], project, env);
      broken = repair.filter((name) => !local.some((one) => one.name === name));
    } catch (error) {
      signal.throwIfAborted();
      downloads.log(
        `Install from the pre-downloaded wheels failed (${errorSummary(error)}); letting uv download them.`,
      );
    }
  }
  // Brings what is still missing, which mostly is nothing.
  await fetching(() => run(uv, [...install, ...cpuTorchInstallArgs(sources, broken)], project, env));
}

const localInstallArgs = (local: readonly LocalPackage[], repair: readonly string[]): string[] => [
  ...reinstall(local.map(({ name }) => name).filter((name) => repair.includes(name))),
  '--no-deps',
  '--no-index',
  ...local.flatMap(({ folder }) => ['--find-links', folder]),
  ...local.map(({ name, version }) => `${name}==${version}`),
];
