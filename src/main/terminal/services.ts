import { join } from 'node:path';
import { ownAppImage } from '#main/life/app-image.ts';
import type { Services } from '#main/life/services.ts';
import {
  addTerminalCommandToPath,
  setUpTerminalCommand,
  terminalCommandStatus,
  type TerminalHost,
} from './terminal-command.ts';

/** The command that starts the application from a terminal, where no installer brings it. */
export const terminalServices: Pick<Services, 'terminalCommand'> = {
  terminalCommand({ shell, build, bridge }) {
    const host: TerminalHost = {
      platform: process.platform,
      home: shell.app.path('home'),
      env: process.env,
      resources: build.resources,
      appImage: ownAppImage(build, process.env),
    };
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
