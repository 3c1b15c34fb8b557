import * as v from 'valibot';
import { useEffect, useState } from 'react';
import { readSound, soundEntries } from '#shared/utils/stored.ts';
import { apiJson } from '#page/lib/api/client.ts';
import type { DubOnsets } from '#shared/wire/dubbing.ts';
import * as exportRoutes from '#shared/wire/routes/dub/exports.ts';

const amounts = soundEntries(v.pipe(v.unknown(), v.transform(Number), v.finite(), v.minValue(0)));
const heardOnsets = v.object({
  onsets: v.pipe(
    amounts,
    v.transform((times) => times.toSorted((one, other) => one - other)),
  ),
  peaks: amounts,
} satisfies { [Name in keyof DubOnsets]?: v.GenericSchema });

const EMPTY: DubOnsets = readSound(heardOnsets, {});

/** Only a help for the eye and the hand: without it the timeline is as good, so a failure isn't told. */
export function useDubOnsets(jobId: string | null, active: boolean): DubOnsets {
  const [kept, setKept] = useState<{ jobId: string; heard: DubOnsets } | null>(null);
  useEffect(() => {
    if (!jobId || !active) return;
    const left = new AbortController();
    const keep = (heard: DubOnsets) => left.signal.aborted || setKept({ jobId, heard });
    apiJson(exportRoutes.onsets, { path: { id: jobId }, signal: left.signal }).then(
      (answer) => keep(readSound(heardOnsets, answer)),
      () => {},
    );
    return () => left.abort();
  }, [jobId, active]);
  // A step at work changes nothing of the film's own sound.
  return kept?.jobId === jobId ? kept.heard : EMPTY;
}
