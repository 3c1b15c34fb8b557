/*
 * Decides whether an installed runtime can launch the backend, and installs, repairs, moves or
 * rebuilds it when it can't. prepare() returns a launch command or puts the board in
 * setup_required, the stage from which an installation begins. Installations go through
 * SetupAttempts, and a successful one calls the supervisor's start(). The current project path,
 * the last trouble and the busy state are shared by all these paths, so code that awaits must
 * check its attempt's signal before it writes to them.
 */
import { dirname, join } from 'node:path';
import { backendDataDir } from '#main/backend/data-directory.ts';
import { runtimeEnvironment } from '#main/backend/runtime-layout.ts';
import type { BackendRuntime } from '#main/backend/runtime-port.ts';
import type { SetupFacts } from '#main/backend/setup-facts.ts';
import { projectCommand, type LaunchCommand } from '#main/backend/spawn-plan.ts';
import {
  forgetCancelled,
  installationCancelled,
  markCancelled,
  runtimeInstallInterrupted,
  runtimeWasReady,
} from '#main/runtime/install/markers.ts';
import { decideMissingRuntime, runtimeWasInstalled } from '#main/runtime/install/missing-runtime.ts';
import { asciiSafePthFiles } from '#main/runtime/install/pth-ascii.ts';
import { runtimeProjectReady } from '#main/runtime/install/readiness.ts';
import { stageRuntimeSources } from '#main/runtime/install/staging.ts';
import {
  requestedVariant,
  resolveTorchVariant,
  runtimeRequiredGib,
  TORCH_VARIANT,
} from '#main/runtime/install/torch-variant.ts';
import { windowsRocmInstalled } from '#main/runtime/install/windows-rocm.ts';
import { refusal } from '#shared/utils/known-failure.ts';
import type { RuntimeRegion, SetupConnectionResult } from '#shared/wire/backend.ts';
import { removeAbandonedRuntimes } from './abandoned-runtimes.ts';
import { assertOwnProject, removeProject } from './clean-project.ts';
import { ConnectionChecker } from './connection-checker.ts';
import { cpuSetupOffered } from './cpu-offer.ts';
import { MachineFacts } from './machine-facts.ts';
import type { RuntimeSetupOptions, SetupSupervisor } from './options.ts';
import { platformIssue } from './platform-issue.ts';
import { RegionStore } from './region-store.ts';
import { selectedRuntimeRoot } from './runtime-location.ts';
import { resolveRuntimeProject } from './runtime-project.ts';
import { applySavedTorchVariant, rememberTorchVariant, saveTorchVariant } from './saved-torch-choice.ts';
import { SetupAttempts } from './setup-attempts.ts';

const NO_SOURCES =
  'This build of Ondrelle cannot install the speech runtime by itself. Choose a Python environment that has it, or ' +
  'connect to a speech backend on another computer.';
/**
 * The folder may also be changed after a failure, while a change of region needs setup_required
 * itself.
 */
const LOCATION_STAGES = new Set(['setup_required', 'failed', 'crashed', 'port_in_use']);

/**
 * The runtime that an installed application makes for its backend: on the user's word, or by itself when one that was
 * there is broken. One installation runs at a time; whatever begins a new attempt of the supervisor ends it.
 */
export class ManagedRuntime implements BackendRuntime {
  readonly #supervisor: SetupSupervisor;
  readonly #options: RuntimeSetupOptions;
  readonly #attempts: SetupAttempts;
  readonly #machine: MachineFacts;
  readonly #regions: RegionStore;
  readonly #connection: ConnectionChecker;
  /**
   * Its parent folder is taken for the runtime's root throughout, so this must be a folder
   * directly inside that root.
   */
  #project: string;
  /**
   * While the old project is being removed no installation is running yet; this flag keeps #busy
   * true for that time.
   */
  #cleaning = false;
  /**
   * Never reset: prepare() and repair() share one automatic repair for the life of this object, so
   * a runtime that stays broken can't be reinstalled in a loop.
   */
  #repairAttempted = false;

  constructor(supervisor: SetupSupervisor, options: RuntimeSetupOptions) {
    this.#supervisor = supervisor;
    this.#options = options;
    this.#attempts = new SetupAttempts(supervisor, options);
    applySavedTorchVariant(options.env, supervisor.settingsFile);
    this.#regions = new RegionStore(options.userData);
    this.#connection = new ConnectionChecker(supervisor, options, () => this.#attempts.progress.snapshot());
    this.#project = join(options.location.root, 'project');
    this.#machine = new MachineFacts(options, () => supervisor.board.emit());
    // Each fact that MachineFacts finds makes the board emit, which may lead back here. That does
    // no harm, because look() starts nothing that has already begun.
    supervisor.subscribe(({ stage }) => {
      if (stage === 'setup_required') this.#machine.look(dirname(this.#project));
      else this.#machine.away();
    });
  }

  get project(): string {
    return this.#project;
  }

  get storage(): string | undefined {
    return this.#options.location.scopedRoot;
  }

  useStorage(root: string): void {
    this.#options.location.useStorage(root);
  }

  /** Without the user's data no backend may start, whatever it runs in. */
  get storageAway(): boolean {
    return this.#options.location.storageAway !== undefined;
  }

  facts(): SetupFacts {
    const { location } = this.#options;
    const { phase, progress, trouble } = this.#attempts;
    const root = dirname(this.#project);
    // These two are taken out because they are shown only under conditions below; whatever else
    // was found passes through unchanged.
    const { setupHardware, runtimeFreeGib, ...machine } = this.#machine.found;
    return {
      runtimePath: root,
      runtimeCustom: !location.isDefault(root),
      runtimeRegion: this.#regions.region,
      ...(location.scopedRoot === root && {
        runtimeStorage: { data: join(root, 'data'), models: join(root, 'models'), temp: join(root, 'tmp') },
      }),
      ...(this.#cpuSetupAvailable && { cpuSetupAvailable: true }),
      setupRequiredGib: this.#requiredGib,
      ...trouble,
      ...machine,
      // Measured on the disk where the folder would be, not on the one where it is.
      ...(runtimeFreeGib !== undefined && !trouble.runtimeAway && { runtimeFreeGib }),
      ...(setupHardware && !trouble.setupIssue && { setupHardware }),
      setupPhase: phase,
      setupProgress: progress.snapshot(),
    };
  }

  /**
   * Gives the command for a usable runtime. Undefined means that set-up has to come first, or that
   * a newer attempt has taken over and this one must leave the shared state alone.
   */
  async prepare(attempt: AbortSignal): Promise<LaunchCommand | undefined> {
    const { bundle, location, platform, earlierRuntimes } = this.#options;
    const { log, board, link, settingsFile } = this.#supervisor;
    const current = this.#project;
    if (this.#isAway()) return undefined;
    const { project, ready } = await resolveRuntimeProject({
      ...this.#check,
      location,
      current,
      earlier: earlierRuntimes,
    });
    // The project is stored only after this check, since a newer attempt may have set another one
    // during the lookup.
    if (attempt.aborted) return undefined;
    this.#project = project;
    if (ready) {
      this.#attempts.trouble = {};
      // A usable runtime outdates an earlier cancellation. If the mark stayed, a later breakage
      // would open the wizard below instead of being repaired.
      await forgetCancelled(project).catch(() => {});
      rememberTorchVariant(this.#options, settingsFile);
      if (project !== join(location.root, 'project')) {
        log.note(`Reusing the runtime of an earlier version in ${project}`);
      } else {
        // Not awaited, so the clean-up never delays the launch, and its failure is only logged. It
        // is left out while a runtime from elsewhere is in use.
        void removeAbandonedRuntimes(project, location, this.#options).catch((error: unknown) =>
          console.error('[runtime] An abandoned installation stays', error),
        );
      }
      // Done at every start with a usable runtime, not just after an installation. A failure here
      // rejects prepare(), whereas one in the next step is ignored.
      await stageRuntimeSources(bundle, project, platform);
      await asciiSafePthFiles(runtimeEnvironment(project)).catch(() => {});
      return projectCommand(project, link.port, platform);
    }

    const issue = platformIssue(this.#options);
    const wasReady = await runtimeWasReady(project);
    const missing = decideMissingRuntime({
      previouslyInstalled: await runtimeWasInstalled(project),
      wasReady,
      repairAttempted: this.#repairAttempted,
      unsupported: issue !== undefined,
      rocmNotYetInstalled:
        platform === 'win32' && requestedVariant(this.#options) === 'rocm' && !(await windowsRocmInstalled(project)),
    });
    // A cancelled installation outranks every other decision: the user who stopped it gets the
    // screen, not a repair that starts by itself.
    const decision = (await installationCancelled(project)) ? 'wizard' : missing;
    const interrupted = await runtimeInstallInterrupted(project);
    // This follows the last await. Up to setStage() everything runs in one go, so no newer attempt
    // can come between the check and the writes.
    if (attempt.aborted) return undefined;
    this.#attempts.trouble = {
      ...(issue && { setupIssue: issue }),
      ...(interrupted && { runtimeInterrupted: true }),
      ...(decision === 'repair_failed' && { runtimeRepairFailed: true }),
    };
    let message: string | undefined;
    // Without sources no repair can run, so this message wins even when the repair has failed;
    // runtimeRepairFailed is still reported among the facts.
    if (!this.#options.sources) message = NO_SOURCES;
    else if (decision === 'repair_failed') {
      message = 'The Python environment is missing and automatic repair did not finish. See the setup log.';
    }
    board.setStage('setup_required', { message });
    if (decision === 'repair') {
      this.#repairAttempted = true;
      log.note(
        wasReady
          ? `Python environment missing in ${project}; repairing it.`
          : `Going on with the unfinished installation in ${project}.`,
      );
      // The stage must be set by now, or setupRuntime() would return without doing anything. It
      // isn't awaited because it begins a new attempt of its own, and this one would be waiting
      // for its successor.
      void this.setupRuntime();
    }
    return undefined;
  }

  /**
   * True means that the repair has taken over from the failure. A first crash on loading
   * dependencies gives true; if the backend dies the same way after reinstalling, the answer is
   * false. A root that isn't this application's own is never repaired this way.
   */
  repair(): boolean {
    const { log, board } = this.#supervisor;
    if (this.#repairAttempted || this.#busy || !this.#options.location.owns(dirname(this.#project))) return false;
    this.#repairAttempted = true;
    log.note('The backend died while loading its Python dependencies; repairing the runtime.');
    board.setStage('setup_required', { managed: true, message: undefined });
    void this.setupRuntime();
    return true;
  }

  async letGo(why: 'restart' | 'quit'): Promise<boolean> {
    if (!this.#attempts.running) return true;
    // Only a restart leaves the mark, so the next prepare() shows the wizard. After quitting there
    // is none from here, and the next launch may go on with the unfinished installation by itself.
    if (why === 'restart') await markCancelled(this.#project);
    const cause = why === 'quit' ? 'Application closing during setup' : 'Setup cancelled by restart';
    this.#supervisor.setupLog.append(`${cause}; completed downloads retained`);
    return await this.#attempts.ends();
  }

  /** Installs the runtime and starts the backend in it. Never rejects: the status says how it went. */
  async setupRuntime(): Promise<void> {
    const { board, setupLog } = this.#supervisor;
    const { location, sources } = this.#options;
    if (this.#busy || board.state.stage !== 'setup_required' || platformIssue(this.#options) || !sources) return;
    if (this.#isAway()) return;
    // Begun only after the checks above, so that a call that is turned down doesn't end an attempt
    // in progress.
    const attempt = this.#supervisor.newAttempt();
    // Files may have come into the folder between picking it and installing. An already owned root
    // doesn't count as a stranger's and is kept.
    if (location.isStored(dirname(this.#project)) && location.holdsStrangersFiles) {
      location.fallBack();
      // fallBack() changes only the stored location, so the path has to be derived again before it
      // is handed to the installation.
      this.#project = join(location.root, 'project');
      setupLog.append(`The chosen folder holds other files and stays as it is; the runtime goes to ${location.root}`);
    }
    const project = this.#project;
    const ready = await this.#attempts.install(
      {
        project,
        region: this.#regions.region,
        sources,
        repair: this.#repairAttempted,
        usable: () => runtimeProjectReady({ ...this.#check, project }),
      },
      attempt,
    );
    // When a newer attempt has begun, starting is its business, even if this installation
    // succeeded.
    if (ready && !attempt.aborted) await this.#supervisor.start();
  }

  /** For a connection on which the large build never arrives. */
  async setupRuntimeOnCpu(): Promise<void> {
    if (!this.#cpuSetupAvailable) return;
    const { setupLog, settingsFile } = this.#supervisor;
    const attempt = this.#supervisor.newAttempt();
    // The choice of build changes only once the running installation has ended. If it doesn't end,
    // or another attempt begins meanwhile, everything stays as it was.
    if (!(await this.#attempts.ends()) || attempt.aborted) return;
    // The environment serves this run and the settings file the next, so a failed save below
    // doesn't stop the installation.
    this.#options.env[TORCH_VARIANT] = 'cpu';
    this.#machine.forgetHardware();
    if (!saveTorchVariant('cpu', settingsFile)) {
      setupLog.append('Could not save the CPU choice; the next launch may ask again');
    }
    // With the mark, prepare() settles on the wizard rather than a repair, so the installation is
    // begun once, by the call of setupRuntime() below.
    await markCancelled(this.#project);
    await this.#supervisor.start();
    await this.setupRuntime();
  }

  /** Makes the runtime anew, with the downloads that are there. */
  async cleanSetupRuntime(): Promise<void> {
    const { board, log } = this.#supervisor;
    const { location, platform, sources } = this.#options;
    if (this.#busy || board.state.stage !== 'setup_required' || !sources) return;
    const project = this.#project;
    // Stands outside the try and before the new attempt: a project that may not be removed rejects
    // the call before anything has changed.
    assertOwnProject(project, location, platform);
    const attempt = this.#supervisor.newAttempt();
    this.#cleaning = true;
    try {
      if (!(await removeProject(project, location, this.#options))) {
        log.note('Keeping the existing project folder; repairing it in place.');
      }
    } catch (error) {
      await this.#attempts.fail(error, { project, repair: this.#repairAttempted }, attempt);
      return;
    } finally {
      // Has to be cleared before setupRuntime() is called, which returns at once while #busy is
      // true.
      this.#cleaning = false;
    }
    if (attempt.aborted) return;
    this.#attempts.trouble = {};
    board.setStage('setup_required', { message: undefined });
    await this.setupRuntime();
  }

  /** `parent`: a folder that the user has picked; null for the usual place. */
  async setRuntimeLocation(parent: string | null): Promise<{ path: string; custom: boolean }> {
    const { board, leftLibraries } = this.#supervisor;
    const { location } = this.#options;
    if (this.#busy || !LOCATION_STAGES.has(board.state.stage)) throw refusal('runtime_location_unavailable');
    const root = parent === null ? location.defaultRoot : selectedRuntimeRoot(parent);
    // Read before choose(), which may rewrite or delete the stored location that this comes from.
    const away = location.storageAway;
    // May throw for an occupied or unwritable folder; the project path and the trouble then still
    // describe the old place.
    location.choose(root, backendDataDir({ ...this.#options, cwd: this.#project }));
    // True once unreachable data has been given up. Say it lies on an unplugged drive E: and the
    // user picks the usual place. The first time choose() keeps the folder on E: as storage, so
    // scopedRoot still equals away and nothing is added. The second time the stored location is
    // deleted, scopedRoot is undefined, and the data folder on E: is listed as missed.
    if (away !== undefined && location.scopedRoot !== away) {
      await leftLibraries.add({ path: join(away, 'data'), root: away, missed: true });
    }
    this.#project = join(root, 'project');
    // What stood in the way there says nothing about another folder.
    const issue = platformIssue(this.#options);
    const runtimeAway = location.away;
    this.#attempts.trouble = { ...(issue && { setupIssue: issue }), ...(runtimeAway && { runtimeAway }) };
    // Keeps the stage, so a failed backend still shows as failed after the move; only the message
    // is cleared.
    board.setStage(board.state.stage, { ...board.state, message: undefined });
    return { path: root, custom: !location.isDefault(root) };
  }

  async setRuntimeRegion(region: RuntimeRegion): Promise<RuntimeRegion> {
    const { board } = this.#supervisor;
    if (this.#busy || board.state.stage !== 'setup_required') throw refusal('runtime_region_unavailable');
    await this.#regions.choose(region);
    board.emit();
    return region;
  }

  checkSetupConnection(): Promise<SetupConnectionResult> {
    return this.#connection.check();
  }

  /** Made anew, a folder on a drive that isn't connected would hide what is there. */
  #isAway(): boolean {
    const runtimeAway = this.#options.location.away;
    if (!runtimeAway) return false;
    this.#attempts.trouble = { runtimeAway };
    this.#supervisor.board.setStage('setup_required', { message: undefined });
    return true;
  }

  get #busy(): boolean {
    return this.#attempts.running || this.#cleaning;
  }

  get #check() {
    const { bundle, sources } = this.#options;
    return {
      host: this.#options,
      sources,
      bundle,
      onFailure: (detail: string) => this.#supervisor.log.note(`The runtime is not usable: ${detail}`),
    };
  }

  /** A machine that can't have what was asked for is told so by the installation. */
  get #requiredGib(): number {
    const { platform } = this.#options;
    try {
      return runtimeRequiredGib(platform, resolveTorchVariant(this.#options).variant);
    } catch {
      return runtimeRequiredGib(platform, 'default');
    }
  }

  get #cpuSetupAvailable(): boolean {
    const { state, failure } = this.#supervisor.board;
    const setupProgress = this.#attempts.progress.snapshot();
    return cpuSetupOffered(this.#options, { stage: state.stage, failure: failure?.code, setupProgress });
  }
}
