import { useEffect, useRef } from 'react';
import { describeError } from '#page/lib/api/api-error.ts';
import { apiJson } from '#page/lib/api/client.ts';
import type { ProjectMode } from '#page/lib/longform/draft.ts';
import { editLongform } from '#page/lib/longform/longform-session.ts';

async function readDocument(file: File, signal: AbortSignal): Promise<string> {
  const body = new FormData();
  body.append('file', file);
  const { text } = await apiJson<{ text?: unknown }>('/audiobook/import', { method: 'POST', body, signal });
  if (typeof text !== 'string') throw new Error('The document has no text');
  return text;
}

/** Takes the text of a document into the script. What comes after the page was left changes nothing any more. */
export function useFileImport(
  mode: ProjectMode,
  onBusy: (busy: boolean) => void,
  onFailure: (failure: string | null) => void,
) {
  const leaving = useRef<AbortController>(undefined);
  useEffect(() => () => leaving.current?.abort(), []);
  return async (file: File): Promise<void> => {
    const { signal } = (leaving.current = new AbortController());
    onBusy(true);
    onFailure(null);
    try {
      const text = await readDocument(file, signal);
      if (!signal.aborted) editLongform(mode, mode === 'audiobook' ? { script: text } : { importText: text });
    } catch (error) {
      if (!signal.aborted) onFailure(describeError(error));
    } finally {
      if (!signal.aborted) onBusy(false);
    }
  };
}
