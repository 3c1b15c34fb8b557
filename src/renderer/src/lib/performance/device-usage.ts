import * as v from 'valibot';
import { useQuery } from '@tanstack/react-query';
import type { DeviceUsage } from '#shared/wire/performance.ts';
import * as sysinfoRoutes from '#shared/wire/routes/sysinfo.ts';
import { apiJson } from '../api/client.ts';
import { queryKeys } from '../api/query-keys.ts';
import { notJson, unusableAnswer } from '../api/usable-answer.ts';
import { useBackendReachable } from '../backend/status.ts';
import { figure } from '../format/figure.ts';

const LIVE_POLL_MS = 2000;

/** A frozen backend takes requests and never answers. */
const ANSWER_MS = 4000;
const figures = v.object({
  cpu: v.number(),
  ram: v.number(),
  total_ram: v.number(),
  vram: v.number(),
  total_vram: v.number(),
});

async function readDeviceUsage(signal: AbortSignal): Promise<DeviceUsage> {
  const limit = AbortSignal.any([signal, AbortSignal.timeout(ANSWER_MS)]);
  const usage = await apiJson(sysinfoRoutes.usage, { signal: limit }).catch(notJson);
  if (!v.is(figures, usage)) throw unusableAnswer();
  return usage;
}

/** Read again and again, but only while somebody looks. Figures that can no longer be read are not kept on show. */
export function useDeviceUsage(open: boolean, pollMs = LIVE_POLL_MS) {
  const reachable = useBackendReachable();
  const { data, isError, isLoading, refetch } = useQuery({
    queryKey: queryKeys.deviceUsage,
    queryFn: ({ signal }) => readDeviceUsage(signal),
    enabled: reachable && open,
    retry: false,
    refetchInterval: pollMs,
  });
  return { data: reachable && !isError ? data : undefined, isError, isLoading, refetch };
}

/** How full a bar stands: the share of the total in percent. */
export function boundedPercent(value: number | null | undefined, total: number | null | undefined = 100): number {
  const share = ((value ?? NaN) / (total ?? NaN)) * 100;
  return Number.isFinite(share) && total! > 0 ? Math.min(100, Math.max(0, share)) : 0;
}

/** "8C", "16T" and "3.8 GHz", as far as they are known. */
export const processorFacts = ({
  cpu_physical_cores: cores,
  cpu_logical_cores: threads,
  cpu_frequency_ghz: clock,
}: DeviceUsage): string[] =>
  [cores && `${cores}C`, threads && `${threads}T`, clock && `${figure(clock, 1)} GHz`].filter(
    (fact) => typeof fact === 'string',
  );
