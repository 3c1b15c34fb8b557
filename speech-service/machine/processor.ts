import { readFileSync } from 'node:fs';
import { cpus } from 'node:os';
import { setTimeout as wait } from 'node:timers/promises';
import type { DeviceUsage } from '#shared/wire/performance.ts';

interface Reading {
  at: number;
  busy: number;
  total: number;
}

/** The processor counts in steps of 10 ms: over less than this, the share would be chance. */
const SHORTEST_MS = 200;
/** Over more than this, it would tell of a time that nobody asks about. */
const LONGEST_MS = 10_000;

function read(): Reading {
  const times = cpus().map((core) => core.times);
  const total = times.reduce((sum, { user, nice, sys, idle, irq }) => sum + user + nice + sys + idle + irq, 0);
  const idle = times.reduce((sum, core) => sum + core.idle, 0);
  return { at: performance.now(), busy: total - idle, total };
}

let before: Reading | undefined;
let latest: Promise<number> | undefined;

async function measure(): Promise<number> {
  if (!before || performance.now() - before.at > LONGEST_MS) before = read();
  const missing = SHORTEST_MS - (performance.now() - before.at);
  if (missing > 0) await wait(missing);
  const now = read();
  const share = now.total > before.total ? ((now.busy - before.busy) / (now.total - before.total)) * 100 : 0;
  before = now;
  return Math.min(100, Math.max(0, share));
}

/** How much of the whole processor was busy since the last question, in percent. Questions that come together get one answer. */
export const processorLoad = (): Promise<number> =>
  (latest ??= measure().finally(() => {
    latest = undefined;
  }));

/** Two threads that share a core count as one. Only Linux tells without another program. */
function countCores(): number | undefined {
  try {
    const blocks = readFileSync('/proc/cpuinfo', 'utf8').split('\n\n');
    const places = blocks.flatMap((block) => {
      const core = /^core id\s*: (\d+)$/m.exec(block)?.[1];
      return core === undefined ? [] : [`${/^physical id\s*: (\d+)$/m.exec(block)?.[1]}/${core}`];
    });
    return new Set(places).size || undefined;
  } catch {
    return undefined;
  }
}

const cores = countCores();

export function describeProcessor(): Pick<
  DeviceUsage,
  'cpu_model' | 'cpu_physical_cores' | 'cpu_logical_cores' | 'cpu_frequency_ghz'
> {
  const [first] = cpus();
  return {
    cpu_model: first?.model.trim() ?? '',
    cpu_physical_cores: cores,
    cpu_logical_cores: cpus().length,
    cpu_frequency_ghz: first?.speed ? first.speed / 1000 : undefined,
  };
}
