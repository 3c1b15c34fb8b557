import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useEffect } from 'react';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { dubSession, useDub } from '#page/lib/dubbing/dub-session.ts';
import { isSettled } from '#page/lib/dubbing/session-fields.ts';
import { type IncrementalPlan, isHeardOtherwise, planDubIncremental } from '#page/lib/dubbing/steps/generate.ts';

const WAIT_MS = 250;
const ASK_AGAIN_MS = 5000;

/** Which lines have changed since they were spoken in this language; null while that isn't known. */
export function useIncrementalPlan(code = ''): IncrementalPlan | null {
  const film = useDub(({ jobId }) => jobId);
  const heard = useDub(({ phase, tracks }) => isSettled(phase) && tracks.includes(code));
  const prints = useDub(({ fingerprintsByLang }) => fingerprintsByLang[code]);
  const spoken = heard && prints !== undefined;
  const { data, isError } = useQuery({
    queryKey: queryKeys.dubChanges(film, code),
    queryFn: async ({ signal }) => {
      const { fingerprintsByLang: asked } = dubSession.getState();
      return { prints: asked[code], plan: await planDubIncremental(code, signal) };
    },
    enabled: spoken,
    retry: false,
    refetchInterval: ({ state }) => state.status === 'error' && ASK_AGAIN_MS,
    gcTime: 0,
    // Speech is told apart by the object that tells of it.
    structuralSharing: false,
  });
  return spoken && !isError && data?.prints === prints ? data.plan : null;
}

/** Has that asked again after each change that may be heard. */
export function usePlanAfterChanges(): void {
  const client = useQueryClient();
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const unsubscribe = dubSession.subscribe((now, before) => {
      if (!isHeardOtherwise(now, before) && now.fingerprintsByLang === before.fingerprintsByLang) return;
      clearTimeout(timer);
      timer = setTimeout(() => void client.invalidateQueries({ queryKey: queryKeys.dubHistory }), WAIT_MS);
    });
    return () => {
      clearTimeout(timer);
      unsubscribe();
    };
  }, [client]);
}
