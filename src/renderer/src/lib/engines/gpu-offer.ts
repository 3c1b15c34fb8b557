import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useRef, useState } from 'react';
import type { GpuOffer } from '#shared/wire/engines.ts';
import { toast } from '../toast.ts';
import { tr } from '../../i18n/index.ts';
import { ApiError } from '../api/api-error.ts';
import { apiJson } from '../api/client.ts';
import { queryKeys } from '../api/query-keys.ts';
import { useBackendReachable } from '../backend/status.ts';
import { isGuest } from '../guest.ts';

const PATH = '/engines/dedirarur-gguf/gpu-offer';
const CHANGED_BY_SWITCH = [queryKeys.engines, queryKeys.ggufQuants, queryKeys.gpuReport];

type Problem = 'licence' | 'failed';

export function useGpuOffer() {
  const client = useQueryClient();
  const reachable = useBackendReachable();
  const { data } = useQuery({
    queryKey: queryKeys.gpuOffer,
    queryFn: ({ signal }) => apiJson<GpuOffer>(PATH, { signal }),
    enabled: reachable && !isGuest(),
    retry: false,
  });
  const [busy, setBusy] = useState(false);
  const [problem, setProblem] = useState<Problem | null>(null);
  const answering = useRef(false);

  /** Resolves to whether the answer took effect. */
  async function answer(accept: boolean): Promise<boolean> {
    if (answering.current) return false;
    answering.current = true;
    setBusy(true);
    setProblem(null);
    try {
      const next = await apiJson<GpuOffer>(PATH, { method: 'POST', body: JSON.stringify({ accept }) });
      client.setQueryData(queryKeys.gpuOffer, next);
      if (!accept) return true;
      if (!next.active) {
        setProblem('failed');
        return false;
      }
      for (const queryKey of CHANGED_BY_SWITCH) client.invalidateQueries({ queryKey }).catch(() => undefined);
      const { gpu_name: gpu = '', quant = '', download } = next;
      toast.success(
        download?.status === 'already_installed'
          ? tr('gpuOffer.switched', { gpu })
          : tr('gpuOffer.switched_downloading', { gpu, quant }),
      );
      return true;
    } catch (error) {
      setProblem(error instanceof ApiError && error.status === 403 ? 'licence' : 'failed');
      return false;
    } finally {
      answering.current = false;
      setBusy(false);
    }
  }
  return { status: reachable ? data : undefined, busy, problem, answer };
}
