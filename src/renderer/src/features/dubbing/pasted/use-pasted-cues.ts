import { useEffect, useState } from 'react';
import { apiJson } from '#page/lib/api/client.ts';
import type { PastedLines } from '#shared/wire/dubbing.ts';
import type { PastedCue } from './paste-plan.ts';

const WAIT_MS = 300;

interface Parsed {
  text: string;
  cues: readonly PastedCue[];
  failed: boolean;
}

async function parse(text: string, signal: AbortSignal): Promise<Parsed> {
  try {
    const request = { method: 'POST', body: JSON.stringify({ text }), signal };
    const answer = await apiJson<PastedLines | null>('/dub/parse-subtitle-text', request);
    return { text, cues: answer?.segments ?? [], failed: false };
  } catch {
    return { text, cues: [], failed: true };
  }
}

/** The cues of a text with times, read once typing rests; null until those of this very text are there. */
export function usePastedCues(text: string | null): Parsed | null {
  const [parsed, setParsed] = useState<Parsed | null>(null);
  useEffect(() => {
    if (text === null) return;
    const controller = new AbortController();
    async function read() {
      const answer = await parse(text!, controller.signal);
      if (!controller.signal.aborted) setParsed(answer);
    }
    const timer = setTimeout(() => void read(), WAIT_MS);
    return () => {
      clearTimeout(timer);
      controller.abort();
    };
  }, [text]);
  return parsed?.text === text ? parsed : null;
}
