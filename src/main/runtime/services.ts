/*
 * Ties the speech backend into the application: it picks the runtime that fits the build, makes
 * the supervisor, answers the page and lets other services reach both supervisor and maintenance.
 * The service functions share the variables of one closure, and `supervisor` must have run before
 * `maintenance` and `backend`, which use its result unchecked. A Python of the user's own can
 * stand in for the runtime of a checkout or an installed one. Whether it replaces the built-in
 * speech service is settled at startup, through the options that are built from the saved
 * selection.
 */
import { homedir } from 'node:os';
import { dirname, join } from 'node:path';
import { bridgeTable } from '#bridge/table.ts';
import { builtInSpeech, movedSpeechData } from '#main/backend/built-in-speech.ts';
import { legacyShellRoots } from '#main/backend/earlier-build.ts';
import { backendHandlers, reportHandlers } from '#main/backend/handlers.ts';
import { KnownDataFolder } from '#main/backend/known-data-folder.ts';
import { lendKey } from '#main/backend/lend-key.ts';
import { sortExchangedNotes } from '#main/backend/library-notes.ts';
import { Maintenance } from '#main/backend/maintenance.ts';
import { remoteBackendFile } from '#main/backend/remote-backend.ts';
import { backendCheckout, hasPythonBackend } from '#main/backend/python-backend.ts';
import { RemoteConnection } from '#main/backend/remote-connection.ts';
import { backendRoot } from '#main/backend/spawn-plan.ts';
import { BackendSupervisor, type SupervisorOptions } from '#main/backend/supervisor.ts';
import type { ToolHost } from '#main/backend/tool-paths.ts';
import { runtimeSetupSupported } from '#main/distribution.ts';
import { developmentPage, type Build } from '#main/life/build-facts.ts';
import type { Host } from '#main/life/host.ts';
import { broadcast, sendToLiveWindow } from '#main/life/live-windows.ts';
import { beginOrderlyQuit } from '#main/life/quit.ts';
import type { Services } from '#main/life/services.ts';
import { bundledRuntimeEnv } from './bundled-runtime.ts';
import { CheckoutRuntime } from './checkout/checkout-runtime.ts';
import { ChosenRuntime } from './interpreters/chosen-runtime.ts';
import { pythonRuntimeHandlers } from './interpreters/python-runtime-handlers.ts';
import { PythonRuntimeSelection } from './interpreters/selection.ts';
import type { PythonCheckHost } from './interpreters/validate-python.ts';
import { reportSources } from './report-sources.ts';
import { runtimeSetupHandlers } from './setup/handlers.ts';
import { ManagedRuntime } from './setup/managed-runtime.ts';
import { runtimeSetupOptions } from './setup/options.ts';
import { ShippedRuntime } from './shipped-runtime.ts';

/** The speech backend's places in the life of the application, and the way to it for other services. */
export function backendServices(): {
  supervisor: () => BackendSupervisor;
  maintenance: () => Maintenance;
  /** What of the backend's runtime an uninstall may remove, beside the application's own folder. */
  ownedRuntimeEntries: () => readonly string[];
  /** Installs the runtime when there is one to install. */
  setupRuntime: () => Promise<void>;
  services: Pick<Services, 'supervisor' | 'maintenance' | 'backend'>;
} {
  let supervisor: BackendSupervisor;
  let maintenance: Maintenance;
  // Empty until the supervisor service finds that this build can set up a runtime.
  let ownedRuntimeEntries = (): readonly string[] => [];
  let runtime: ManagedRuntime | undefined;
  const services: Pick<Services, 'supervisor' | 'maintenance' | 'backend'> = {
    async supervisor(host) {
      const { build, shell } = host;
      // Without the key the start goes on: the failure is logged, and there is nothing to take
      // back at the end.
      const takeKeyBack = await lendKey(shell.backendKey).catch((error: unknown) => {
        console.error('[main] The speech backend gets no key for its secrets', error);
      });
      const options = supervisorOptions(host);
      const setup = runtimeSetupOptions(build, options);
      const checkout = backendCheckout(build);
      const selection = new PythonRuntimeSelection(options.userData);
      // Ends interpreter checks that still run when the application shuts down.
      const quit = new AbortController();
      // Asked apart from the options, which leave the built-in speech out once the user has a
      // Python of their own. Here it must still count, so that a way back to it is known.
      const builtIn = builtInSpeech(build, options.userData, process.env) !== undefined;
      // Done before the supervisor exists, so no backend of this run has been started while the
      // notes are sorted. A failure is only logged.
      if (builtIn)
        await adoptNotes(options, selection).catch((error: unknown) => {
          console.error('[main] The notes about the backends’ libraries stay as an earlier version left them', error);
        });
      if (setup) ownedRuntimeEntries = () => setup.location.ownedRuntimeEntries;
      supervisor = new BackendSupervisor({
        ...(setup ?? options),
        // The order of the cases matters: a default command needs no runtime, a checkout goes
        // before an installed one, and a shipped runtime is used only where no setup is possible.
        // That last one isn't wrapped, so a chosen Python doesn't replace it here.
        runtime: (owner) => {
          if (options.defaultCommand) return undefined;
          if (checkout) {
            const usual = new CheckoutRuntime(owner, checkout, { ...options, arch: process.arch });
            return new ChosenRuntime(usual, selection, { ...options, bundle: checkout }, owner.link);
          }
          if (!setup) return build.resources ? new ShippedRuntime(owner, build.resources) : undefined;
          runtime = new ManagedRuntime(owner, setup);
          return new ChosenRuntime(runtime, selection, setup, owner.link);
        },
      });
      console.log(`[supervisor] backend root: ${backendRoot(options.appFolder)} (packaged=${build.facts.packaged})`);
      // Holds back repeated lines in the log only; the page still gets each status.
      let told = '';
      supervisor.subscribe((status) => {
        const message = status.message === undefined ? '' : ` — ${status.message}`;
        const line = `[supervisor] stage=${status.stage} managed=${status.managed} port=${status.port}${message}`;
        // An installation changes its figures several times a second.
        if (line !== told) console.log((told = line));
        broadcast(shell, bridgeTable.backend.onStatus, status);
      });
      // Must come after the supervisor is made. `runtime` is passed as it stands now, so one that
      // the function above assigned later would get no setup handlers.
      answerPage(host, supervisor, options, runtime);
      // Where neither gives a host, the handlers for choosing a Python aren't registered at all.
      const pythonHost = setup ?? pythonHostFor(build, options);
      if (pythonHost) {
        // Remembers how this run began, as the selection is read anew from its file at each
        // access.
        const ranPython = selection.pythonPath !== null;
        host.bridge.register({
          backend: pythonRuntimeHandlers({
            selection,
            host: pythonHost,
            builtIn,
            async runSelected() {
              // With built-in speech and no selection at startup, confirming
              // "/opt/venv/bin/python" compares false with true and restarts the application.
              // Going from one Python to another compares true with true, so restarting the
              // backend is enough.
              if (!builtIn || ranPython === (selection.pythonPath !== null)) return await supervisor.restart();
              // Folders and settings hang on which of the two runs, and are settled when the application starts.
              await beginOrderlyQuit(host, { flush: true, restart: true });
            },
            maintenance: () => maintenance,
            dialogs: shell.dialogs,
            push: (output) =>
              void sendToLiveWindow(host.mainWindow, bridgeTable.backend.onPythonRepairProgress, output),
            quit: quit.signal,
          }),
        });
      }
      // The order counts: running checks are ended first, and the key is taken back only when the
      // backend has shut down.
      return async () => {
        quit.abort();
        await supervisor.shutdown();
        await takeKeyBack?.();
      };
    },
    maintenance() {
      maintenance = new Maintenance(supervisor);
      return () => maintenance.close();
    },
    backend({ observe }) {
      // The start isn't awaited here; its promise is handed over to be observed.
      observe(supervisor.start(), 'Backend startup');
    },
  };
  // Functions instead of values, because the variables are still unset when this object is made.
  // Asked before their services have run, the first two give undefined in spite of their types.
  return {
    supervisor: () => supervisor,
    maintenance: () => maintenance,
    ownedRuntimeEntries: () => ownedRuntimeEntries(),
    // Resolves without doing anything where no managed runtime was made, as in a checkout.
    setupRuntime: async () => runtime?.setupRuntime(),
    services,
  };
}

function supervisorOptions({ shell, build, journal, deliveries }: Host): SupervisorOptions {
  const userData = shell.app.path('userData');
  // Who has given an installed application a Python for its backend goes on with that, and with what it keeps.
  const ownPython = build.resources && new PythonRuntimeSelection(userData).pythonPath;
  const builtIn = builtInSpeech(build, userData, process.env);
  // Leaving the speech out also leaves out its command and places, and brings in the options of an
  // installed application instead.
  const speech = ownPython ? undefined : builtIn;
  // Only where both exist is there a prefix, which keeps the notes of the two backends apart. With
  // just one of them, or neither, the names stay plain.
  const notesPrefix = ownPython && builtIn ? 'python-' : '';
  const place = { env: process.env, platform: process.platform, home: homedir() };
  return {
    ...place,
    buildCommit: build.facts.commit,
    version: build.facts.version,
    userData,
    notesPrefix,
    places: speech?.places,
    movedTo: () => (speech ? movedSpeechData(userData) : new KnownDataFolder(userData, notesPrefix).lostSetting),
    defaultCommand: speech?.command,
    appFolder: dirname(build.folders.page),
    webInterface: build.folders.page,
    usageCollector: build.outside.usageCollector,
    developmentPage: developmentPage(build),
    errorJournal: journal.path,
    // The next run of the backend only knows that the one before has ended.
    onCrash: ({ exitCode, signal, logTail }) =>
      journal.record({ backend: 'broke down', exitCode, signal, logTail }, 'unhandledRejection'),
    deliveryJournal: deliveries.path,
    ...(!speech && installedOptions(build, userData, place)),
  };
}

async function adoptNotes(
  { userData, notesPrefix }: SupervisorOptions,
  selection: PythonRuntimeSelection,
): Promise<void> {
  // Three cases: without a Python of the user's own the notes are sorted for the built-in service;
  // a selection that already carries the mark needs nothing; one without it is sorted and then
  // marked.
  const { pythonPath, hasOwnNotes } = selection;
  if (!notesPrefix || pythonPath === null) return sortExchangedNotes(userData, { ranPython: false });
  if (hasOwnNotes) return;
  await sortExchangedNotes(userData, { ranPython: true });
  // Saving the same path sets the mark. It comes after the sorting, so that a sorting that failed
  // is tried again at the next start.
  await selection.save(pythonPath);
}

/**
 * A Python of the user's own can run the backend of a checkout, and take the built-in service's place where the sources
 * of its backend came along, too.
 */
function pythonHostFor(build: Build, { env, platform }: SupervisorOptions): PythonCheckHost | undefined {
  const { facts, resources } = build;
  // The resources count only if the distribution supports a runtime setup and they hold
  // "backend/main.py". Otherwise a checkout is the fallback, and without one there is no host.
  const shipped = resources && runtimeSetupSupported(facts.distribution) && hasPythonBackend(resources);
  const bundle = shipped ? resources : backendCheckout(build);
  return bundle === undefined ? undefined : { env, platform, bundle };
}

/** What came with an installed application, and what an earlier one has left. */
function installedOptions({ facts, resources }: Build, userData: string, place: ToolHost): Partial<SupervisorOptions> {
  // The result is spread last into the supervisor's options, and only without built-in speech, so
  // `places` from here replaces an undefined value and never those of the speech service.
  if (!resources) return {};
  if (runtimeSetupSupported(facts.distribution)) {
    return { shippedTools: join(resources, 'tools'), earlierRoots: legacyShellRoots(place) };
  }
  return {
    shippedEnv: bundledRuntimeEnv(resources, userData),
    places: { dataDir: join(userData, 'data'), envFile: join(userData, 'config/kestrane/env') },
  };
}

function answerPage(
  { shell, build, bridge, journal }: Host,
  supervisor: BackendSupervisor,
  options: SupervisorOptions,
  runtime: ManagedRuntime | undefined,
): void {
  // A function, so that each report sees the runtime's project as it is at that moment, not as it
  // was at startup.
  const sources = () => ({
    ...reportSources(options, build.resources, runtime?.project),
    gpu: () => shell.app.gpu(),
  });
  // The setup handlers join only where there is a managed runtime; spreading undefined adds
  // nothing.
  bridge.register({
    backend: {
      ...backendHandlers(supervisor, new RemoteConnection(supervisor, remoteBackendFile(options.userData))),
      ...reportHandlers(supervisor, build.facts, sources, shell.backendKey, () => journal.recent(Infinity)),
      ...(runtime && runtimeSetupHandlers(runtime, shell.dialogs)),
    },
  });
}
