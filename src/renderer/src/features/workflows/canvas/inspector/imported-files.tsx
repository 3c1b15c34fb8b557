/*
 * Lists imported files by name and takes in more through a file chooser. What the files mean is
 * left to the owner, who supplies the names and does the import; the state kept here is whether an
 * import is under way and which files were left out. A choice goes through `take`, which hands the
 * files to `onImport` and shows those that come back in an alert.
 */
import { Trash2, Upload } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { FileChooser } from '#page/components/ui/file-chooser.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { joinList } from '#page/i18n/joined.ts';

interface ImportedFilesProps {
  /** What has been imported, in order. */
  names: readonly string[];
  accept: string;
  importLabel: string;
  /** What can be imported, for whoever chose something else. */
  failure: string;
  /** While files are read, nothing is removed. */
  holdsWhileImporting?: boolean;
  onRemove: (index: number) => void;
  /**
   * Adds the files that can be used and gives the others; when it fails, it adds none. `isShown` tells whether anybody still
   * waits for them.
   */
  onImport: (files: readonly File[], isShown: () => boolean) => Promise<readonly File[]>;
}

export function ImportedFiles(props: ImportedFilesProps) {
  const { names, accept, importLabel, failure, holdsWhileImporting = false, onRemove, onImport } = props;
  const { t } = useTranslation();
  const chooser = useRef<HTMLInputElement>(null);
  // A ref and not state, because a running import asks for it long after the render that started
  // it and must get the present value.
  const shown = useRef(false);
  const [importing, setImporting] = useState(false);
  const [leftOut, setLeftOut] = useState<readonly File[]>([]);
  // Set in the effect and not just as an initial value: Strict Mode runs the clean-up and the
  // effect once more in development, which would otherwise leave it false.
  useEffect(() => {
    shown.current = true;
    return () => void (shown.current = false);
  }, []);

  async function take(files: readonly File[]) {
    // Cleared first, so the alert doesn't speak of an earlier choice while the new files are read.
    setLeftOut([]);
    setImporting(true);
    try {
      setLeftOut(await onImport(files, () => shown.current));
    } catch {
      // `onImport` adds nothing when it fails, so every chosen file counts as left out.
      setLeftOut(files);
    } finally {
      // Reached after success and failure alike; otherwise one failed import would leave the
      // button disabled.
      setImporting(false);
    }
  }

  // The button merely passes its click on to the chooser's input. It is disabled during an import,
  // so no second one can be started from it.
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-2">
      {names.length > 0 && (
        <ul>
          {names.map((name, index) => (
            // Two files may have the same name.
            <li key={index} className="flex h-9 items-center gap-2 border-b">
              <span dir="auto" title={name} className="text-page-start min-w-0 flex-1 truncate">
                {name}
              </span>
              <IconTool
                label={`${t('common.delete')}: ${name}`}
                hint={t('common.delete')}
                disabled={holdsWhileImporting && importing}
                onClick={() => onRemove(index)}
              >
                <Trash2 />
              </IconTool>
            </li>
          ))}
        </ul>
      )}
      <FileChooser
        ref={chooser}
        multiple
        accept={accept}
        label={importLabel}
        onFile={(_first, files) => void take(files)}
      />
      <Button
        variant="outline"
        className="justify-self-start"
        disabled={importing}
        aria-busy={importing}
        onClick={() => chooser.current?.click()}
      >
        {importing ? <Spinner /> : <Upload />}
        {importLabel}
      </Button>
      {leftOut.length > 0 && (
        <div role="alert" className="text-xs wrap-anywhere text-destructive-foreground">
          <p>{t('workflowRun.left_out', { files: joinList(leftOut.map(({ name }) => name)) })}</p>
          <p>{failure}</p>
        </div>
      )}
    </div>
  );
}
