import { useEffect } from 'react';
import { useBackendReachable } from '#page/lib/backend/status.ts';
import { ENGINE_SELECTED_EVENT } from '#page/lib/engines/select-engine.ts';
import { primeGenerateBudget } from './generate-budget.ts';

/** Knows the backend's limits before the first take; they change with the engine. */
export function GenerateBudgetSync() {
  const reachable = useBackendReachable();
  useEffect(() => {
    if (!reachable) return;
    const prime = () => void primeGenerateBudget();
    prime();
    window.addEventListener(ENGINE_SELECTED_EVENT, prime);
    return () => window.removeEventListener(ENGINE_SELECTED_EVENT, prime);
  }, [reachable]);
  return null;
}
