import { useEffect, useState } from 'react';
import { isRecord } from '#shared/utils/parse-record.ts';
import { apiJson } from '#page/lib/api/client.ts';
import type { DubOnsets } from '#shared/wire/dubbing.ts';
import * as exportRoutes from '#shared/wire/routes/dub/exports.ts';

const EMPTY: DubOnsets = { onsets: [], peaks: [] };

const amounts = (value: unknown): number[] =>
  Array.isArray(value) ? value.map(Number).filter((one) => Number.isFinite(one) && one >= 0) : [];

function readOnsets(answer: unknown): DubOnsets {
  if (!isRecord(answer)) return EMPTY;
  const { onsets, peaks, source } = answer;
  return {
    onsets: amounts(onsets).toSorted((one, other) => one - other),
    peaks: amounts(peaks),
    ...(typeof source === 'string' && { source }),
  };
}

/** Only a help for the eye and the hand: without it the timeline is as good, so a failure isn't told. */
export function useDubOnsets(jobId: string | null, active: boolean): DubOnsets {
  const [kept, setKept] = useState<{ jobId: string; heard: DubOnsets } | null>(null);
  useEffect(() => {
    if (!jobId || !active) return;
    const left = new AbortController();
    const keep = (heard: DubOnsets) => left.signal.aborted || setKept({ jobId, heard });
    apiJson(exportRoutes.onsets, { path: { id: jobId }, signal: left.signal }).then(
      (answer) => keep(readOnsets(answer)),
      () => {},
    );
    return () => left.abort();
  }, [jobId, active]);
  // A step at work changes nothing of the film's own sound.
  return kept?.jobId === jobId ? kept.heard : EMPTY;
}
