/*
 * Serves what concerns the backend as a whole: its details, activity, diagnosis, log, notices and
 * the end of the last run. The routes hold no state themselves; they read and change the parts of
 * the service handed to them. The notices are put together anew at each request from the crash
 * record, damaged files, the proxy and the free disk space. The two ack routes set the flag that
 * silences the crash notice.
 */
import { freemem, totalmem } from 'node:os';
import { statfsSync } from 'node:fs';
import { knownDamages } from '#node/files/damages.ts';
import type { MemoryAfterFlush } from '#shared/wire/models.ts';
import type { BackendLog, LastRunReport, SystemInfo, SystemNote, SystemNotes } from '#shared/wire/system-info.ts';
import type { BackendActivity } from '#shared/wire/health.ts';
import { text } from '../http/fields.ts';
import { jsonRoute, route } from '../http/route.ts';
import { writeDiagnosticBundle } from '../diagnostics/diagnostic-bundle.ts';
import { inGib } from '../machine/memory.ts';
import type { Service } from '../service.ts';
import { checkItself } from '../diagnostics/self-check.ts';
import { describeSystem } from '../diagnostics/system-info.ts';
import { PROXY_LOCKED } from '../outside/environment.ts';
import { sharingRoutes } from '../sharing/routes.ts';
import { MIN_FREE_GB } from './settings/storage.ts';

const GIB = 2 ** 30;

/** One note for all: a failing disk damages several. A dismissed note stays away, so each time has its own. */
function incompleteNote(): SystemNote[] {
  const damages = knownDamages();
  // Without this return Math.max would get no values and give -Infinity, and a note would appear
  // although nothing is damaged.
  if (damages.length === 0) return [];
  // The latest time goes into the id: damages at 100 and 250 give damaged-lists-250, and a further
  // one at 300 makes a new id. The Set names a kind of content once, however many damaged files
  // held it.
  return [
    {
      id: `damaged-lists-${Math.max(...damages.map(({ time }) => time))}`,
      level: 'warn',
      title: 'Some files were damaged',
      message: `These may be incomplete now: ${[...new Set(damages.map(({ holds }) => holds))].join(', ')}. The damaged files have been set aside in the data folder.`,
      persistent: false,
      action: { type: 'settings-tab', target: 'storage' },
    },
  ];
}

/**
 * Gives a list of none or one, so that the notices can spread it in place. The time is part of the
 * id, so a later damage of the same kind makes a new note.
 */
const damageNote = (id: string, time: number | undefined, lost: string, tab: string): SystemNote[] =>
  time === undefined
    ? []
    : [
        {
          id: `damaged-${id}-${time}`,
          level: 'warn',
          title: 'A file with settings was damaged',
          message: `${lost} have to be set again. The damaged file has been set aside in the data folder.`,
          persistent: false,
          action: { type: 'settings-tab', target: tab },
        },
      ];

/**
 * Shared by the info route and the diagnostic bundle, so both describe the system in the same
 * form.
 */
const systemInfo = (service: Service): SystemInfo => ({
  ...describeSystem(service),
  share_port_base: service.sharing.portBase,
});

export const system = [
  ...sharingRoutes,

  route('GET /system/info', 'The backend and its computer', ({ service }) => systemInfo(service)),

  jsonRoute(
    'POST /system/set-env',
    'Keep a setting that works like a variable of the environment',
    { key: text, value: text },
    ({ service }, { key, value }) => service.environment.set(key, value),
  ),

  route(
    'GET /system/activity',
    { summary: 'Whether anything is going on', guests: true },
    ({ service: { activity } }): BackendActivity => {
      // Read once, so that count and list agree. While something runs the idle time is 0;
      // otherwise the milliseconds since the last use are turned into seconds, so 4500 becomes
      // 4.5.
      const busy = activity.names;
      return {
        inflight: busy.length,
        busy,
        idle_seconds: busy.length > 0 ? 0 : (Date.now() - activity.lastUse) / 1000,
      };
    },
  ),

  route('POST /system/shutdown-intent', 'Announces that the backend is about to be ended', ({ service }) => {
    // Nothing here stops the process: the route only leaves word of the coming end, in the journal
    // and in lastRun.
    service.journal.write('The application is about to end the service');
    // Where a process cannot be asked to end, the end itself comes without notice.
    service.lastRun.end();
    return {};
  }),

  route(
    'POST /system/flush-memory',
    'Free memory; the next take loads its model again',
    ({ service, query }): MemoryAfterFlush => {
      const unload = query.get('unload_model') === 'true';
      // True only if unloading was asked for and something was loaded. A second request straight
      // after the first therefore answers false and announces nothing.
      const unloaded = unload && (service.loaded || service.listens);
      if (unloaded) {
        // Both flags are cleared before the announcement, so that whoever asks for the model
        // status on hearing it finds the new state.
        service.loaded = false;
        service.listens = false;
        service.announce('model_status');
      }
      return { ram_after: inGib(totalmem() - freemem()), vram_after: 0, unloaded_model: unloaded };
    },
  ),

  route('GET /system/diagnose', 'Whether the backend and its computer are well', ({ service, query }) =>
    checkItself(service, query.get('network') !== 'false'),
  ),

  route('POST /system/diagnostic-bundle', 'Write down all that helps others to help', ({ service, query }) =>
    writeDiagnosticBundle(service, systemInfo(service), query.get('network') !== 'false'),
  ),

  route('GET /system/logs', 'The last lines of the log', ({ service: { journal }, query }): BackendLog => ({
    lines: journal.lastLines(Math.min(5000, Number(query.get('tail')) || 300)),
    exists: true,
    path: journal.path,
  })),

  route('POST /system/logs/clear', 'Empty the log', ({ service }) => {
    service.journal.clear();
    return {};
  }),

  route('GET /system/notifications', 'What the user should know', ({ service }): SystemNotes => {
    const { lastRun, settings, preferences, secrets, environment } = service;
    const disk = statfsSync(settings.dataDir);
    // Blocks open to ordinary users times the block size give bytes: 1310720 blocks of 4096 are
    // 5368709120 bytes, which makes 5 here.
    const free = (disk.bavail * disk.bsize) / GIB;
    return {
      notifications: [
        ...(lastRun.crash && !lastRun.acknowledged
          ? [
              {
                id: `last-run-crash-${Math.round(lastRun.crash.detected_at)}`,
                level: 'warn',
                title: 'The speech backend ended unexpectedly last time',
                message: 'Everything that was finished is still there.',
                persistent: false,
                action: { type: 'navigate', target: 'logs' },
              },
            ]
          : []),
        ...incompleteNote(),
        ...damageNote('choices', preferences.lastSetAside, 'Chosen engines, accepted terms and addresses', 'models'),
        ...damageNote('keys', secrets.lastSetAside, 'Saved keys, tokens and passwords', 'network'),
        ...(environment.isProxyLocked
          ? [
              {
                id: 'proxy-locked',
                level: 'error',
                title: 'The saved proxy cannot be used',
                message: PROXY_LOCKED,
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
                title: 'The disk is nearly full',
                message: `${free.toFixed(1)} GB are free. New takes need room.`,
                persistent: false,
                action: { type: 'settings-tab', target: 'storage' },
              },
            ]
          : []),
      ],
    };
  }),
  route(
    'GET /system/last-run-crash',
    'How the last run ended, if it broke down',
    ({ service: { lastRun } }): LastRunReport => ({
      record: lastRun.crash ?? null,
      acknowledged: lastRun.acknowledged,
    }),
  ),

  ...['crash', 'last-run-crash'].map((name) =>
    route(`POST /system/${name}/ack`, 'The user has seen how the last run ended', ({ service: { lastRun } }) => {
      // Both paths set the same flag. The crash notice then stays away, while last-run-crash still
      // hands out the record, marked as acknowledged.
      lastRun.acknowledged = true;
      return {};
    }),
  ),
];
