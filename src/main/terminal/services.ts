/*
 * Connects the terminal command to the application: the page can ask for its status or have it
 * added to the path, and a first setup runs in the background at the start. If that setup fails, a
 * warning with the error code is logged and the start goes on.
 */
import { join } from 'node:path';
import { ownAppImage } from '#main/life/app-image.ts';
import type { Host } from '#main/life/host.ts';
import type { Services } from '#main/life/services.ts';
import {
  addTerminalCommandToPath,
  removeTerminalCommand,
  setUpTerminalCommand,
  terminalCommandStatus,
  type TerminalHost,
} from './terminal-command.ts';

/**
 * Setup and removal describe the computer through this same function, so removal works out the
 * same target and can recognise the link that setup made.
 */
const terminalHost = ({ shell, build }: Host): TerminalHost => ({
  platform: process.platform,
  home: shell.app.path('home'),
  env: process.env,
  resources: build.resources,
  appImage: ownAppImage(build, process.env),
});

export const forgetTerminalCommand = (host: Host): Promise<void> => removeTerminalCommand(terminalHost(host));

/** The command that starts the application from a terminal, where no installer brings it. */
export const terminalServices: Pick<Services, 'terminalCommand'> = {
  terminalCommand(application) {
    const { shell, bridge } = application;
    const host = terminalHost(application);
    bridge.register({
      terminal: { status: () => terminalCommandStatus(host), addToPath: () => addTerminalCommandToPath(host) },
    });
    // Nothing else waits for it, and nothing depends on it.
    setUpTerminalCommand(host, join(shell.app.path('userData'), 'terminal-command.json')).catch(
      ({ code = 'unknown error' }: NodeJS.ErrnoException) =>
        console.warn(`[terminal-command] Could not set up the terminal command: ${code}`),
    );
  },
};
