/*
 * Tells how busy processor, memory and graphics card are at the time of the request, with the main
 * memory in units of 2 ** 30 bytes.
 */
import { freemem, totalmem } from 'node:os';
import type { DeviceUsage } from '#shared/wire/performance.ts';
import { route } from '../http/route.ts';
import { describeProcessor, processorLoad } from '../machine/processor.ts';

const GIB = 2 ** 30;

export const sysinfo = [
  route(
    'GET /sysinfo',
    { summary: 'How busy the machine is', guests: true },
    async ({ service: { conditions } }): Promise<DeviceUsage> => {
      // Without a card, name and utilization are null but both memory figures are 0; gpu_active
      // tells that apart from an idle card.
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
  ),
];
