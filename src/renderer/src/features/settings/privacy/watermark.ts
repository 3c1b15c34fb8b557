/*
 * Reads the watermark status from the backend and switches the invisible mark on or off. The
 * status is cached under queryKeys.watermark, and a change hands its answer to that same key
 * instead of asking for the status again.
 */
import { useQuery } from '@tanstack/react-query';
import { keepAnswer } from '#page/lib/api/backend-setting.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useBackendReachable } from '#page/lib/backend/status.ts';
import * as foreignRoutes from '#shared/wire/foreign-routes.ts';
import * as watermarkRoutes from '#shared/wire/routes/watermark.ts';
import type { Watermark } from '#shared/wire/watermark.ts';

export async function setWatermark(enabled: boolean): Promise<void> {
  const changed = await apiJson(foreignRoutes.setWatermark, { query: { invisible: enabled } });
  // Lays the answer over the known status. Where none is known it stays so, as the answer alone is
  // not taken for a whole status.
  await keepAnswer<Watermark>(queryKeys.watermark, (known) => known && { ...known, ...changed });
}

/** The search in the settings asks for it with every visit. */
const STALE_MS = 30_000;

export const useWatermark = () =>
  useQuery({
    queryKey: queryKeys.watermark,
    queryFn: ({ signal }) => apiJson(watermarkRoutes.status, { signal }),
    staleTime: STALE_MS,
    enabled: useBackendReachable(),
  });
