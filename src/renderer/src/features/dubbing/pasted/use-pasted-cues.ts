/*
 * Sends a timed text to the backend once it has rested for WAIT_MS, and keeps the answer together
 * with the text that it belongs to. A new text, or null, stops the timer and aborts the request of
 * the one before.
 */
import { useEffect, useState } from 'react';
import { apiJson } from '#page/lib/api/client.ts';
import * as lineRoutes from '#shared/wire/routes/dub/lines.ts';
import type { PastedCue } from './paste-plan.ts';

const WAIT_MS = 300;

interface Parsed {
  text: string;
  cues: readonly PastedCue[];
  failed: boolean;
}

async function parse(text: string, signal: AbortSignal): Promise<Parsed> {
  try {
    const answer = await apiJson(lineRoutes.readPasted, { json: { text }, signal });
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
      // An aborted request ends in `parse` as a failed answer like any other, and must not take
      // the place of a newer one.
      if (!controller.signal.aborted) setParsed(answer);
    }
    const timer = setTimeout(() => void read(), WAIT_MS);
    return () => {
      clearTimeout(timer);
      controller.abort();
    };
  }, [text]);
  // The state still holds the cues of the former text until the next answer; comparing the texts
  // hides them.
  return parsed?.text === text ? parsed : null;
}
