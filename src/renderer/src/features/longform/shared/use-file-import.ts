import type { ProjectMode } from '#page/lib/longform/draft.ts';
import { documentNumber, editLongform } from '#page/lib/longform/longform-session.ts';
import { readDocument } from '#page/lib/longform/read-document.ts';
import { useOneRequest } from './use-one-request.ts';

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
