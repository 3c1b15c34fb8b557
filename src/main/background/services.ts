/*
 * Ties window, launch and status events to the backend supervisor. One service keeps the backend's
 * stage and address on disk; the other quits a headless application that has gone unused. Both
 * fetch the supervisor when they start, and the function they return ends their subscriptions.
 */
import { readBackendActivity } from '#main/backend/activity.ts';
import type { BackendSupervisor } from '#main/backend/supervisor.ts';
import { parseLaunchIntent } from '#main/life/launch-intent.ts';
import { isLiveWindow } from '#main/life/live-windows.ts';
import { beginOrderlyQuit } from '#main/life/quit.ts';
import type { Services } from '#main/life/services.ts';
import { DiscoveryFile } from './discovery-record.ts';
import { IdleShutdown, idleShutdownMs } from './idle-shutdown.ts';

/** What other programs need of the application: the backend's address, and an end when they no longer use it. */
export const backgroundServices = (backend: () => BackendSupervisor): Pick<Services, 'discovery' | 'idleShutdown'> => ({
  discovery(host) {
    const { shell, build, headlessOwner } = host;
    const supervisor = backend();
    const file = new DiscoveryFile(shell.app.path('userData'));
    // Silent once a quit is being prepared, so that a late event can't write the record anew.
    const publish = () => {
      if (host.quitPreparation) return;
      file.publish({
        schema: 1,
        stage: supervisor.status.stage,
        url: supervisor.baseUrl,
        pid: process.pid,
        version: build.facts.version,
        headless: headlessOwner,
        window: isLiveWindow(host.mainWindow),
        remote: supervisor.connection.remote,
      });
    };
    const off = [supervisor.subscribe(publish), shell.onWindowShown(publish), shell.onWindowClosed(publish)];
    return () => {
      // Unsubscribed first, so that no event publishes again while the removal waits for the last
      // write.
      for (const end of off) end();
      return file.remove(process.pid);
    };
  },

  idleShutdown(host) {
    if (!host.headlessOwner) return;
    const { shell } = host;
    const supervisor = backend();
    // The shorter idle time counts: last use here 700 s ago and a backend idle for 20 s make 20,
    // under the default 600.
    const idle = new IdleShutdown({
      idleMs: idleShutdownMs(),
      windowOpen: () => isLiveWindow(host.mainWindow),
      stage: () => supervisor.status.stage,
      // An undefined answer counts as use while the stage is ready or unresponsive.
      activity: () => readBackendActivity(supervisor.link),
      onIdle() {
        console.log('[headless] No terminal use for the idle period; stopping.');
        host.observe(beginOrderlyQuit(host, { flush: false }), 'Idle shutdown');
      },
    });
    const touch = () => idle.touch();
    // A window opened and closed between two 15 s polls would otherwise go unnoticed.
    const off = [
      shell.onWindowShown(touch),
      shell.onWindowClosed(touch),
      shell.app.onSecondInstance((launch) => parseLaunchIntent(launch).headless && touch()),
    ];
    idle.start();
    return () => {
      idle.stop();
      for (const end of off) end();
    };
  },
});
