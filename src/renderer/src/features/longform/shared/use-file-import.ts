import { useState } from 'react';
import { tr } from '#page/i18n/index.ts';
import { joinWay } from '#page/i18n/joined.ts';
import type { LongformDraft, ProjectMode } from '#page/lib/longform/draft.ts';
import { foreignName, importedDocument, importReplaces } from '#page/lib/longform/imported-document.ts';
import { documentNumber, longformSession, replaceLongform } from '#page/lib/longform/longform-session.ts';
import { readDocument, type ReadDocument } from '#page/lib/longform/read-document.ts';
import { useOneRequest } from '#page/lib/hooks/use-one-request.ts';
import { toast } from '#page/lib/toast.ts';

/** A document that was read, and would take the place of something. */
export interface WaitingImport {
  name: string;
  document: ReadDocument;
  /** That another book may be meant. */
  warning: string | null;
}

/** Nobody shall make the whole book under another one’s name. It goes with the book that it is about. */
function warn(mode: ProjectMode, warning: string): void {
  const notice = toast.warning(warning, { duration: 20_000 });
  const number = documentNumber(mode);
  const stop = longformSession.subscribe(() => {
    if (documentNumber(mode) === number) return;
    stop();
    toast.dismiss(notice);
  });
}

const hasSameText = (one: LongformDraft, other: LongformDraft) =>
  one.script === other.script && one.importText === other.importText && one.lines === other.lines;

/** Takes the text of a document into the script. `shown`: the document as the page shows it. */
export function useFileImport(mode: ProjectMode, shown: LongformDraft, onBusy: (busy: boolean) => void) {
  const { run, failure, ...request } = useOneRequest(onBusy, { isAwaited: true });
  const [before, setBefore] = useState(shown);
  const [waiting, setWaiting] = useState<WaitingImport | null>(null);
  const draft = () => longformSession.getState().drafts[mode];
  const warningOf = (document: ReadDocument) => {
    const names = foreignName(draft(), document);
    return (
      names &&
      tr('audiobook.import_other_book', { ...names, way: joinWay([tr('projects.title'), tr('projects.create')]) })
    );
  };
  const take = (document: ReadDocument) => {
    replaceLongform(mode, importedDocument(mode, draft(), document));
    if (document.lacksImprint) toast.info(tr('audiobook.import_lacks_imprint'));
  };
  const importFile = (file: File) =>
    run(async (signal) => {
      setBefore(draft());
      const number = documentNumber(mode);
      const document = await readDocument(mode, file, signal);
      return () => {
        // Another document may have been opened meanwhile, which this one isn't for.
        if (documentNumber(mode) !== number) return;
        const warning = warningOf(document);
        if (importReplaces(mode, draft())) setWaiting({ name: file.name, document, warning });
        else {
          take(document);
          if (warning) warn(mode, warning);
        }
      };
    });
  // Once a text has come in some other way, nobody needs to hear of the one that didn't.
  const failed = hasSameText(before, shown) ? failure : null;
  return { ...request, failure: failed, importFile, waiting, take, drop: () => setWaiting(null) };
}
