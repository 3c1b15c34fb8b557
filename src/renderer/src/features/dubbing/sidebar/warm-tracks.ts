import { useEffect, useMemo, useRef, useState } from 'react';
import { fetchAddress } from '#page/lib/api/client.ts';
import { useDub } from '#page/lib/dubbing/dub-session.ts';
import { dubbedPath } from './track-address.ts';

const WAIT_MS = 250;

/**
 * The backend mixes a dub into the film when it is first asked for it. Asking for one byte ahead of time lets a switch
 * play at once. Gives the languages that are being mixed.
 */
export function useWarmedTracks(): ReadonlySet<string> {
  const jobId = useDub((session) => session.jobId);
  const inputType = useDub((session) => session.inputType);
  const tracks = useDub((session) => session.tracks);
  const fingerprintsByLang = useDub((session) => session.fingerprintsByLang);
  const rendersByLang = useDub((session) => session.rendersByLang);
  const warmed = useRef(new Set<string>());
  const [preparing, setPreparing] = useState<ReadonlySet<string>>(new Set());

  const paths = useMemo(() => {
    if (!jobId || inputType !== 'video') return [];
    const session = { jobId, inputType, fingerprintsByLang, rendersByLang };
    return tracks.map((code) => ({ code, path: dubbedPath(session, code) }));
  }, [jobId, inputType, tracks, fingerprintsByLang, rendersByLang]);

  useEffect(() => {
    let over = false;
    async function warmAll() {
      for (const { code, path } of paths) {
        if (over) return;
        if (warmed.current.has(path)) continue;
        warmed.current.add(path);
        setPreparing((others) => new Set(others).add(code));
        try {
          await (await fetchAddress(path, { headers: { Range: 'bytes=0-0' } })).arrayBuffer();
        } catch {
          // The next change asks again, and so does whoever switches to it.
          warmed.current.delete(path);
        }
        setPreparing((others) => new Set([...others].filter((other) => other !== code)));
      }
    }
    const timer = setTimeout(() => void warmAll(), WAIT_MS);
    return () => {
      over = true;
      clearTimeout(timer);
    };
  }, [paths]);

  return preparing;
}
