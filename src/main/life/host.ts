import { join } from 'node:path';
import { openBridge, type HostBridge } from '#main/bridge/host-bridge.ts';
import type { Shell, ShellWindow } from '#shell/port.ts';
import type { Build } from './build-facts.ts';
import { DeliveryJournal } from './delivery-journal.ts';
import { installMainProcessErrorHandlers, MainErrorJournal, observeMainProcessTask } from './error-journal.ts';
import { parseLaunchIntent, staysInBackground, type LaunchIntent } from './launch-intent.ts';
import type { RunningServices } from './services.ts';
import type { Trial } from './trial.ts';

/** What the running host knows of itself. There is one in a process; services get it when they start. */
export interface Host {
  readonly shell: Shell;
  readonly build: Build;
  readonly bridge: HostBridge;
  readonly journal: MainErrorJournal;
  readonly deliveries: DeliveryJournal;
  readonly services: RunningServices;
  readonly arguments: readonly string[];
  readonly intent: LaunchIntent;
  /** Started without a window, for other programs: it stays when its window closes. */
  readonly headlessOwner: boolean;
  /** Set for a new version until it has come up. */
  trial: Trial | undefined;
  /** Resolves once every service runs; never for a start that fails. */
  started: Promise<void>;
  mainWindow: ShellWindow | null;
  /** The small window that listens while somebody dictates into another program. */
  recorderWindow: ShellWindow | null;
  /** From here on, windows close and the shell quits unhindered. */
  quitting: boolean;
  /** The one running quit. While it is set no window opens. */
  quitPreparation: Promise<void> | null;
  installUpdateOnQuit: boolean;
  /** Lets whoever dictates into another program get their last words, however long that takes. */
  endDictation: () => Promise<void>;
  /** What becomes of it shows in the window. */
  checkForUpdates: () => void;
  /** A launch that came during the quit and is to be served after it. */
  relaunchIntent: LaunchIntent | null;
  /** For work that nobody waits for. */
  readonly observe: (task: Promise<unknown>, label: string) => void;
}

export function createHost(
  shell: Shell,
  build: Build,
  services: RunningServices,
  args: readonly string[],
  trial: Trial | undefined,
): Host {
  // First of all, so that whatever fails from here on leaves a trace.
  const journal = new MainErrorJournal(
    join(shell.app.path('userData'), 'main-process-errors.json'),
    build.facts.version,
  );
  installMainProcessErrorHandlers(journal);
  const intent = parseLaunchIntent(args);
  const host: Host = {
    shell,
    build,
    journal,
    deliveries: new DeliveryJournal(join(shell.app.path('userData'), 'dictation-deliveries.json')),
    services,
    arguments: args,
    intent,
    bridge: openBridge({ shell, mainWindow: () => host.mainWindow, recorderWindow: () => host.recorderWindow }),
    headlessOwner: staysInBackground(intent),
    trial,
    started: Promise.resolve(),
    mainWindow: null,
    recorderWindow: null,
    quitting: false,
    quitPreparation: null,
    installUpdateOnQuit: true,
    endDictation: () => Promise.resolve(),
    checkForUpdates: () => {},
    relaunchIntent: null,
    observe: (task, label) => observeMainProcessTask(task, journal, label),
  };
  return host;
}
