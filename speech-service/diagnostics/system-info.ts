/*
 * Describes the service and its machine in one flat record, read afresh at each call from the
 * service, its settings and the operating system. Speech is worked out on the processor, so the
 * fields for a graphics card hold fixed values.
 */
import { statfsSync } from 'node:fs';
import { arch, cpus, platform, totalmem } from 'node:os';
import type { SystemInfo } from '#shared/wire/system-info.ts';
import { listening } from '../engines/availability.ts';
import { activeTranslator } from '../engines/translators.ts';
import { inGib } from '../machine/memory.ts';
import { systemName } from '../machine/system-name.ts';
import type { Service } from '../service.ts';
import { describeTimeLimits } from '../studio/time-limits.ts';
import { VERSION } from '../version.ts';

/** The service and its machine, as far as people and reports want to know. */
export function describeSystem(service: Service): SystemInfo {
  const { settings, takes, activeEngine, environment } = service;
  // Throws when the data folder is gone, and then there is no description at all.
  const disk = statfsSync(settings.dataDir);
  const { engine, model } = listening(service);
  // Free space is the blocks open to ordinary accounts times their size: 1,000,000 blocks of 4096
  // bytes are about 3.8 GiB. A listening engine without a model is shown by its own name.
  return {
    app_version: VERSION,
    built_in: true,
    data_dir: settings.dataDir,
    outputs_dir: takes.folder,
    platform: platform(),
    os_version: systemName(),
    arch: arch(),
    device: 'cpu',
    gpu_name: null,
    cpu_model: cpus()[0]?.model ?? '',
    cpu_count: cpus().length,
    ram_total_gb: inGib(totalmem()),
    vram_total_gb: 0,
    disk_free_gb: inGib(disk.bavail * disk.bsize),
    model_checkpoint: activeEngine.model ?? '',
    asr_model: model ?? engine,
    translate_provider: activeTranslator(service) ?? null,
    backend_port: settings.port,
    ui_port: settings.pagePort ?? null,
    proxy_url: environment.shownProxy,
    ...describeTimeLimits(environment),
  };
}
