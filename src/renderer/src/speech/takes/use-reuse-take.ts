import { runRendererTask } from '#page/lib/diagnostics/error-recovery.ts';
import { usePages } from '#page/lib/pages/use-pages.ts';
import type { HistoryTake } from '#page/lib/takes/history.ts';
import { reuseTake } from './take-memory.ts';

/** Puts the composer back to how it was for an earlier take, and goes there. */
export function useReuseTake(): (take: HistoryTake) => void {
  const { navigate } = usePages();
  return (take) =>
    runRendererTask('Reuse take in voice cloning', () => {
      reuseTake(take);
      return navigate('/clone');
    });
}
