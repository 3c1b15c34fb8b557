/*
 * Runs one installation and passes its phases, transfers and log lines to the progress tracker,
 * the log and the status. Two sources complement each other: callbacks from the installer, and a
 * watcher that samples the cache during the dependency phase. Once the signal is aborted, the
 * callbacks here report nothing more, so late events can't alter what is shown.
 */
import { childEnv } from '#main/backend/environment.ts';
import { runtimeUvCache } from '#main/backend/runtime-layout.ts';
import { findUv } from '#main/backend/tool-paths.ts';
import type { RuntimeSources } from '#main/life/runtime-sources.ts';
import { installRuntime } from '#main/runtime/install/install-runtime.ts';
import type { RuntimeRegion, SetupPhase } from '#shared/wire/backend.ts';
import { runtimeDownloadHosts } from './download-hosts.ts';
import { watchSetupDownloads } from './download-watch.ts';
import type { RuntimeSetupOptions, SetupSupervisor } from './options.ts';
import type { SetupProgressTracker } from './setup-progress.ts';
import { watchedRunner } from './watched-runner.ts';

export interface ReportedInstallation {
  supervisor: SetupSupervisor;
  options: RuntimeSetupOptions & { sources: RuntimeSources };
  project: string;
  region: RuntimeRegion;
  signal: AbortSignal;
  progress: SetupProgressTracker;
  phase: (name: SetupPhase) => void;
  /** Something that the status shows. */
  changed: () => void;
}

/** One installation with everything that is told of it meanwhile. */
export async function installAndReport(run: ReportedInstallation): Promise<void> {
  const { supervisor, options, project, region, signal, progress, changed } = run;
  const { log, link } = supervisor;
  const { sources, bundle } = options;
  let downloading = false;

  // Failing to work out the hosts costs only their display; the installation goes on. The signal
  // is checked after the wait, since the abort may come while the lock is read.
  const nameHosts = async (pypiHost?: string) => {
    const hosts = await runtimeDownloadHosts(bundle, options, sources, pypiHost).catch(() => undefined);
    if (hosts && !signal.aborted) progress.setDownloadHosts(hosts);
  };
  void nameHosts();
  const stopWatching = watchSetupDownloads({
    signal,
    // Evaluated at each sample, so the flag switches sampling on and off while the timer keeps
    // running.
    cache: () => (downloading ? runtimeUvCache(project) : undefined),
    progress,
    log,
    changed,
  });
  try {
    // Inside the try, so that a failure to find uv also stops the watcher.
    await installRuntime({
      host: options,
      sources,
      bundle,
      project,
      uv: await findUv(options),
      run: watchedRunner({ env: (cwd) => childEnv(link.port, cwd, options), log, progress, signal }),
      signal,
      region,
      phase(name) {
        if (signal.aborted) return;
        downloading = name === 'installing_deps';
        run.phase(name);
      },
      downloads: {
        log: (line) => {
          if (!signal.aborted) log.note(line);
        },
        step: (due, later) => {
          if (!signal.aborted) progress.beginStep(due, later);
        },
        due: (packages) => {
          if (!signal.aborted) progress.addDue(packages);
        },
        transfer(name, received, total) {
          if (signal.aborted) return;
          progress.observeTransfer(name, received, total);
          changed();
        },
        // Repeats the lookup with the host now serving the index, so packages from there are shown
        // under that name.
        pypiHost: (host) => void nameHosts(host),
      },
    });
  } finally {
    stopWatching();
  }
}
