import { arch, cpus, freemem, platform, release, totalmem } from 'node:os';
import { isRunning } from '../state/shelf.ts';
import { statfsSync } from 'node:fs';
import { route } from '../http/route.ts';
import { VERSION } from '../service.ts';

const GIB = 2 ** 30;
const gib = (size: number) => Math.round((size / GIB) * 10) / 10;

export const system = [
  route('GET /system/info', 'The service and its machine', ({ service: { settings, takes, activeEngine } }) => {
    const disk = statfsSync(settings.dataDir);
    return {
      app_version: VERSION,
      data_dir: settings.dataDir,
      outputs_dir: takes.folder,
      platform: platform(),
      os_version: release(),
      arch: arch(),
      device: 'cpu',
      gpu_name: null,
      cpu_model: cpus()[0]?.model ?? '',
      cpu_count: cpus().length,
      ram_total_gb: gib(totalmem()),
      vram_total_gb: 0,
      disk_free_gb: gib(disk.bavail * disk.bsize),
      model_checkpoint: activeEngine.model,
      backend_port: settings.port,
    };
  }),

  route('GET /system/activity', 'Whether anything is going on', ({ service: { activity, shelf } }) => {
    const busy = [...activity.busy.values(), ...shelf.jobs.filter(isRunning).map(() => 'install')];
    return { inflight: busy.length, busy, idle_seconds: busy.length > 0 ? 0 : (Date.now() - activity.lastUse) / 1000 };
  }),

  route('POST /system/shutdown-intent', 'Announces that the service is about to be ended', ({ service }) => {
    service.journal.write('The application is about to end the service');
    return {};
  }),

  route('POST /system/flush-memory', 'Free memory; the next take loads its model again', ({ service, query }) => {
    const unload = query.get('unload_model') === 'true';
    const unloaded = unload && service.loaded;
    if (unload) service.loaded = false;
    return { ram_after: gib(totalmem() - freemem()), vram_after: 0, unloaded_model: unloaded };
  }),

  route('GET /system/logs', 'The last lines of the log', async ({ service: { journal }, query }) => ({
    lines: await journal.tail(Math.min(5000, Number(query.get('tail')) || 300)),
    exists: true,
    path: journal.path,
  })),

  route('POST /system/logs/clear', 'Empty the log', ({ service }) => {
    service.journal.clear();
    return {};
  }),

  route('GET /system/notifications', 'What the user should know', () => ({ notifications: [] })),
  route('GET /system/last-run-crash', 'The crash of the last run, if there was one', () => ({
    record: null,
    acknowledged: true,
  })),
  route('POST /system/crash/ack', 'The user has seen the crash', () => ({})),
  route('POST /system/last-run-crash/ack', 'The user has seen the crash of the last run', () => ({})),
];
