/*
 * Reports the present load of processor, memory and graphics card. Memory in use is the total less
 * what is free. Without a card its name and utilization are null, and its memory figures are 0.
 */
import { freemem, totalmem } from 'node:os';
import * as routes from '#shared/wire/routes/sysinfo.ts';
import { GIB } from '#shared/utils/sizes.ts';
import { serve } from '../http/serve.ts';
import { describeProcessor, processorLoad } from '../machine/processor.ts';

export const sysinfo = serve(routes, {
  usage: async ({ service: { conditions } }) => {
    const card = conditions.graphicsCard;
    return {
      cpu: await processorLoad(),
      ...describeProcessor(),
      ram: (totalmem() - freemem()) / GIB,
      total_ram: totalmem() / GIB,
      gpu_name: card?.name ?? null,
      gpu_utilization: card?.utilization ?? null,
      gpu_active: card !== undefined,
      vram: card?.usedGb ?? 0,
      total_vram: card?.totalGb ?? 0,
    };
  },
});
