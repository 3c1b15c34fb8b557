import { apiJson } from '#page/lib/api/client.ts';
import type { ProjectMode } from '#page/lib/longform/draft.ts';
import { documentNumber, editLongform } from '#page/lib/longform/longform-session.ts';
import { useOneRequest } from './use-one-request.ts';

async function readDocument(file: File, signal: AbortSignal): Promise<string> {
  const body = new FormData();
  body.append('file', file);
  const { text } = await apiJson<{ text?: unknown }>('/audiobook/import', { method: 'POST', body, signal });
  if (typeof text !== 'string') throw new Error('The document has no text');
  return text;
}

/** Takes the text of a document into the script. */
export function useFileImport(mode: ProjectMode, onBusy: (busy: boolean) => void) {
  const { run, ...request } = useOneRequest(onBusy);
  const importFile = (file: File) =>
    run(async (signal) => {
      const document = documentNumber(mode);
      const text = await readDocument(file, signal);
      return () => {
        // Another document may have been opened meanwhile, which this one isn't for.
        if (documentNumber(mode) === document)
          editLongform(mode, mode === 'audiobook' ? { script: text } : { importText: text });
      };
    });
  return { ...request, importFile };
}
