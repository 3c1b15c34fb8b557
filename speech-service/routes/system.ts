/*
 * Answers requests about the service as a whole: its state, its journal, the last run, and the
 * notes that a user should see. Each kind of note is built as a list of one or none, so that the
 * notes request can simply spread them into one answer. Their ids are derived from the event
 * behind them, which lets a dismissed note stay away while a new event shows again. The sharing
 * routes are joined to these at the end.
 */
import { freemem, totalmem } from 'node:os';
import { statfsSync } from 'node:fs';
import { knownDamages } from '#node/files/damages.ts';
import * as routes from '#shared/wire/routes/system.ts';
import type { SystemInfo, SystemNote } from '#shared/wire/system-info.ts';
import { GIB } from '#shared/utils/sizes.ts';
import type { Call } from '../http/route.ts';
import { serve } from '../http/serve.ts';
import { writeDiagnosticBundle } from '../diagnostics/diagnostic-bundle.ts';
import { inGib } from '../machine/memory.ts';
import type { Service } from '../service.ts';
import { checkItself } from '../diagnostics/self-check.ts';
import { describeSystem } from '../diagnostics/system-info.ts';
import { PROXY_LOCKED } from '../outside/environment.ts';
import { sharingRoutes } from '../sharing/routes.ts';
import { inEnglish, say, sayFigure, sayList, sayPhrase } from '../texts.ts';
import { MIN_FREE_GB } from './settings/storage.ts';

/** One note for all: a failing disk damages several. A dismissed note stays away, so each time has its own. */
function incompleteNote(): SystemNote[] {
  // The newest damage gives the id: times 100 and 250 make it end in 250, and a later one at 300
  // makes a new note. Lists damaged twice are named once.
  const damages = knownDamages();
  if (damages.length === 0) return [];
  return [
    {
      id: `damaged-lists-${Math.max(...damages.map(({ time }) => time))}`,
      level: 'warn',
      title: say('Some files were damaged'),
      message: say(
        'These may be incomplete now: {{lists}}. The damaged files have been set aside in the data folder.',
        { lists: sayList([...new Set(damages.map(({ holds }) => sayPhrase(holds)))]) },
      ),
      persistent: false,
      action: { type: 'settings-tab', target: 'storage' },
    },
  ];
}

/** Whoever has called was turned away, and may not call again. The next call that goes well settles it. */
function callNote({ calls }: Service): SystemNote[] {
  // Takes the first incoming call in the list for the newest, so the list has to hold the latest
  // first.
  const newest = calls.list.find(({ direction }) => direction === 'inbound');
  // Without an incoming call the outcome is undefined, which also ends here.
  if (newest?.outcome !== 'failed') return [];
  return [
    {
      id: `call-failed-${newest.id}`,
      level: 'warn',
      title: say('An incoming call failed'),
      message: newest.summary ?? '',
      persistent: false,
      action: { type: 'settings-tab', target: 'models' },
    },
  ];
}

/**
 * The time is that of the last damage, or undefined if there was none. It is part of the id, so a
 * second damage to the same file gives a note of its own.
 */
const damageNote = (id: string, time: number | undefined, message: string, tab: string): SystemNote[] =>
  time === undefined
    ? []
    : [
        {
          id: `damaged-${id}-${time}`,
          level: 'warn',
          title: say('A file with settings was damaged'),
          message,
          persistent: false,
          action: { type: 'settings-tab', target: tab },
        },
      ];

/**
 * Used for the info request and for the diagnostic bundle, so both describe the same things.
 */
const systemInfo = (service: Service): SystemInfo => ({
  ...describeSystem(service),
  share_port_base: service.sharing.portBase,
});

/**
 * Two routes share this. It only sets a flag: the crash itself can still be read through lastRun,
 * while its note no longer appears.
 */
const acknowledge = ({ service: { lastRun } }: Pick<Call, 'service'>) => {
  lastRun.acknowledged = true;
  return {};
};

const ownRoutes = serve(routes, {
  info: ({ service }) => systemInfo(service),

  setEnv: ({ service }, { key, value }) => service.environment.set(key, value),

  activity: ({ service: { activity } }) => {
    // Idle time is 0 while anything runs. Otherwise it counts from the last use, in seconds: 4500
    // ms ago gives 4.5.
    const busy = activity.names;
    return {
      inflight: busy.length,
      busy,
      idle_seconds: busy.length > 0 ? 0 : (Date.now() - activity.lastUse) / 1000,
    };
  },

  announceShutdown: ({ service }) => {
    service.journal.write('The application is about to end the service');
    // Where a process cannot be asked to end, the end itself comes without notice.
    service.lastRun.end();
    return {};
  },

  flushMemory: ({ service, query: { unload_model: unload = false } }) => {
    // Without unload_model both halves are false and nothing is let go. With it, engines.unload()
    // is called first, and service.loaded matters only if that gave nothing. The flag is reset and
    // the change announced only when something was in fact unloaded.
    const listened = unload && service.engines.unload();
    const unloaded = listened || (unload && service.loaded);
    if (unloaded) {
      service.loaded = false;
      service.announce('model_status');
    }
    return { ram_after: inGib(totalmem() - freemem()), vram_after: 0, unloaded_model: unloaded };
  },

  diagnose: ({ service, query: { network = true } }) => checkItself(service, network),

  // Whoever is asked for help may read no other language.
  writeBundle: ({ service, query: { network = true } }) =>
    inEnglish(() => writeDiagnosticBundle(service, systemInfo(service), network)),

  // A tail of 0 or none means 300 lines, and more than 5000 is cut to 5000.
  log: ({ service: { journal }, query: { tail } }) => ({
    lines: journal.lastLines(Math.min(5000, tail || 300)),
    exists: true,
    path: journal.path,
  }),

  clearLog: ({ service }) => {
    service.journal.clear();
    return {};
  },

  // Everything is looked up anew at each request, so a note goes as soon as its cause has gone.
  // The order here is the order in the answer.
  notes: ({ service }) => {
    const { lastRun, settings, preferences, secrets, environment } = service;
    const disk = statfsSync(settings.dataDir);
    // bavail counts the blocks that an ordinary user may fill, which can be fewer than all free
    // ones. With blocks of 4096 bytes, 262144 of them make 1 GiB.
    const free = (disk.bavail * disk.bsize) / GIB;
    return {
      notifications: [
        ...(lastRun.crash && !lastRun.acknowledged
          ? [
              {
                id: `last-run-crash-${Math.round(lastRun.crash.detected_at)}`,
                level: 'warn',
                title: say('The speech backend ended unexpectedly last time'),
                message: say('Everything that was finished is still there.'),
                persistent: false,
                action: { type: 'navigate', target: 'logs' },
              },
            ]
          : []),
        ...callNote(service),
        ...incompleteNote(),
        ...damageNote(
          'choices',
          preferences.lastSetAside,
          say(
            'Chosen engines, accepted terms and addresses have to be set again. The damaged file has been set aside in the data folder.',
          ),
          'models',
        ),
        ...damageNote(
          'keys',
          secrets.lastSetAside,
          say(
            'Saved keys, tokens and passwords have to be set again. The damaged file has been set aside in the data folder.',
          ),
          'network',
        ),
        ...(environment.isProxyLocked
          ? [
              {
                id: 'proxy-locked',
                level: 'error',
                title: say('The saved proxy cannot be used'),
                message: sayPhrase(PROXY_LOCKED),
                persistent: true,
                action: { type: 'settings-tab', target: 'network' },
              },
            ]
          : []),
        ...(free < MIN_FREE_GB
          ? [
              {
                id: 'disk-low',
                level: 'warn',
                title: say('The disk is nearly full'),
                message: say('{{free}} GB are free. New takes need room.', { free: sayFigure(free) }),
                persistent: false,
                action: { type: 'settings-tab', target: 'storage' },
              },
            ]
          : []),
      ],
    };
  },

  lastRun: ({ service: { lastRun } }) => ({ record: lastRun.crash ?? null, acknowledged: lastRun.acknowledged }),
  acknowledgeLastRun: acknowledge,
  acknowledgeCrash: acknowledge,
});

export const system = [...sharingRoutes, ...ownRoutes];
