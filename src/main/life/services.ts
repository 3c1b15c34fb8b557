import type { Host } from './host.ts';

/** Ends a service. It runs once, at the service's place in the quit. */
export type Stop = () => void | Promise<void>;
/** Starts a service; what it gives back ends it. An optional service deals with its own failure to start. */
export type Service = (host: Host) => void | Stop | Promise<void | Stop>;

/**
 * The order of the start. Whatever gives the backend something to inherit stands before `backend`, which starts it
 * and waits for nothing.
 */
const START = [
  'terminalCommand',
  'files',
  'supervisor',
  'maintenance',
  'data',
  'page',
  'siteBrowser',
  'discovery',
  'account',
  'repairAgents',
  'developmentProxy',
  'updates',
  'window',
  'watchFolders',
  'tray',
  'capture',
  'backend',
  'idleShutdown',
] as const satisfies readonly QuitPlace[];

type QuitPlace = (typeof QUIT)[number][number];
export type Services = Partial<Record<(typeof START)[number], Service>>;

/** The order of the quit. What stands in one row ends together. Whatever starts has its place here. */
const QUIT = [
  ['idleShutdown'],
  ['discovery'],
  ['watchFolders', 'siteBrowser'],
  ['capture'],
  ['updates'],
  ['repairAgents'],
  ['account'],
  ['tray'],
  // They may need the backend to leave everything whole.
  ['maintenance', 'data'],
  ['developmentProxy', 'supervisor', 'backend'],
  ['files', 'terminalCommand'],
  ['window', 'page'],
] as const;

export interface RunningServices {
  start(host: Host): Promise<void>;
  /** Also ends a start that is under way. A second call finds nothing left to do. */
  stop(): Promise<void>;
}

export function orderServices(load: () => Promise<Services>): RunningServices {
  const stops = new Map<QuitPlace, Stop>();
  let stopping = false;

  async function end(place: QuitPlace) {
    const stop = stops.get(place);
    stops.delete(place);
    await stop?.();
  }

  return {
    async start(host) {
      const services = await load();
      for (const place of START) {
        if (stopping) return;
        const stop = await services[place]?.(host);
        if (stop) stops.set(place, stop);
        // The quit has passed this place while the service was still starting.
        if (stopping) await end(place);
      }
    },
    async stop() {
      stopping = true;
      for (const row of QUIT) {
        for (const result of await Promise.allSettled(row.map(end))) {
          if (result.status === 'rejected') console.error('[main] A service did not end cleanly', result.reason);
        }
      }
    },
  };
}
