/*
 * Keeps the last applied performance profile state and lays it over engine rows until the readings
 * have run once. onApplied stores the state, the effect watches the refreshing flags to end it,
 * and withFeedback passes a row with both to presetEngineFeedback.
 */
import { useEffect, useRef, useState } from 'react';
import { applicableFamilies, usePerformanceProfile } from '#page/lib/performance/performance-profile.ts';
import type { PerformanceProfileState } from '#shared/wire/performance.ts';
import type { ModelFamily } from '#shared/wire/models.ts';
import { presetEngineFeedback, type EngineStatusRow } from './engine-state.ts';

/** Rows tell of a change of tier from its start until everything that it touches has been read once more. */
export function useAppliedFeedback(refreshing: Readonly<Record<ModelFamily, boolean>>) {
  const { data, isSaving } = usePerformanceProfile();
  const [applied, setApplied] = useState<PerformanceProfileState>();
  // Readings may still be idle just after a change is applied, so idleness ends the feedback only
  // once a reading has been seen.
  const hasStarted = useRef(false);
  const isReading = Object.values(refreshing).some(Boolean);

  useEffect(() => {
    if (!applied) return;
    if (isReading) hasStarted.current = true;
    else if (hasStarted.current) {
      hasStarted.current = false;
      setApplied(undefined);
    }
  }, [applied, isReading]);

  return {
    onApplied: setApplied,
    withFeedback: (row: EngineStatusRow) =>
      presetEngineFeedback(row, {
        applied,
        refreshing: refreshing[row.family],
        saving: isSaving,
        applicable: applicableFamilies(data),
      }),
  };
}
