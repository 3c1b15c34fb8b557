/*
 * Opens a dialog that packs the selected project, or imports one from a chosen file or from the
 * bundles already received. `ProjectHandoff` holds whether the dialog is open and busy, and
 * `Handoff` does the work and reports back through `onBusy`. Each import goes through `run`, which
 * lets in one at a time, clears the last outcome and refreshes the projects at the end. A file
 * imported without its voices is kept, so that it can be taken again with them in place of the
 * first copy.
 */
import { joinList } from '#page/i18n/joined.ts';
import { useQuery } from '@tanstack/react-query';
import { CircleCheck, Download, MonitorSmartphone, RefreshCw, Upload } from 'lucide-react';
import { useId, useRef, useState } from 'react';
import { DisabledReason } from '#page/components/disabled-reason.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { Checkbox } from '#page/components/ui/checkbox.tsx';
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '#page/components/ui/dialog.tsx';
import { FileChooser } from '#page/components/ui/file-chooser.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useNarrating } from '#page/lib/longform/longform-session.ts';
import { importBundle, listBundles, refreshProjects, takeReceived, type ImportedProject } from './bundle-requests.ts';
import { deleteProject } from './change-rows.ts';

interface ProjectHandoffProps {
  /** The name of the one project that is selected. */
  selected: string | null;
  locked: boolean;
  /** Another project is being packed. */
  packing: boolean;
  /** Makes a bundle of it. */
  onPack: () => void;
}

/** Hands a project to another device as one file, and takes in those that come from there. */
export function ProjectHandoff({ selected, locked, packing, onPack }: ProjectHandoffProps) {
  const { t } = useTranslation();
  // Gives the reason that is shown with the button. What disables the button is `locked`.
  const narrating = useNarrating();
  const [open, setOpen] = useState(false);
  // Kept out here because the dialog needs it: a request to close is ignored during an import, so
  // its outcome still has a place to appear.
  const [busy, setBusy] = useState(false);
  const title = t('mobile.handoff.title');
  return (
    <>
      <DisabledReason reason={narrating ? t('dubWorkspace.storyBusy') : null}>
        {(descriptionId) => (
          <Button
            variant="ghost"
            size="sm"
            className="text-muted-foreground"
            disabled={locked}
            aria-describedby={descriptionId}
            onClick={() => setOpen(true)}
          >
            <MonitorSmartphone aria-hidden />
            <span className="@max-[30rem]/workspace:sr-only">{title}</span>
          </Button>
        )}
      </DisabledReason>
      <Dialog open={open} onOpenChange={(next) => !busy && setOpen(next)}>
        <DialogContent>
          <DialogHeader>
            <DialogTitle>{title}</DialogTitle>
            <DialogDescription>{t('mobile.handoff.hint')}</DialogDescription>
          </DialogHeader>
          <Handoff
            selected={selected}
            locked={locked}
            packing={packing}
            busy={busy}
            onBusy={setBusy}
            onPack={() => {
              // Packing goes on outside this dialog, so it closes first. The button for it is off
              // while an import runs, so none is left behind.
              setOpen(false);
              onPack();
            }}
          />
        </DialogContent>
      </Dialog>
    </>
  );
}

interface HandoffProps extends ProjectHandoffProps {
  busy: boolean;
  /**
   * Has to be told false after each true, or the dialog could no longer be closed.
   */
  onBusy: (busy: boolean) => void;
}

function Handoff({ selected, locked, packing, busy, onBusy, onPack }: HandoffProps) {
  const { t } = useTranslation();
  // Off at first, so voices come in after a tick and not before. It is read when a file is chosen;
  // a received bundle is asked for by its id alone.
  const [allowVoices, setAllowVoices] = useState(false);
  const [failure, setFailure] = useState<string | null>(null);
  // Set by a successful import until the next one starts. Names in its `leftVoices` bring up the
  // warning below the result.
  const [imported, setImported] = useState<ImportedProject | null>(null);
  /** The bundle that it came from, should its voices be wanted after all. */
  const [withoutVoices, setWithoutVoices] = useState<File | null>(null);
  // Names what is running: 'import' for a file, or the id of a received bundle. The spinner on the
  // file button shows for 'import' alone, though either kind disables the buttons.
  const [work, setWork] = useState<string | null>(null);
  const chooser = useRef<HTMLInputElement>(null);
  // State changes with the next render, so two quick calls could both still find `busy` false. The
  // ref is true for the second one at once.
  const working = useRef(false);
  const permission = useId();
  // If the first read fails, `data` is undefined. Its length then isn't 0, so the section appears
  // with its refresh button. An empty list does have length 0 and hides the section.
  const inbox = useQuery({ queryKey: queryKeys.projectHandoff, queryFn: ({ signal }) => listBundles(signal) });
  /** Most people never receive one. A list that can't be read is there to be read again. */
  const hasInbox = inbox.isFetched && inbox.data?.length !== 0;
  const disabled = busy || locked;

  /** `action` gives what came in. */
  async function run(name: string, action: () => Promise<ImportedProject>) {
    // A call that is turned away changes nothing, so the outcome on the screen stays as it was.
    if (working.current || locked) return;
    working.current = true;
    onBusy(true);
    setWork(name);
    // The old outcome goes before the work starts. Otherwise a new failure could stand beside the
    // success of an earlier import.
    setFailure(null);
    setImported(null);
    setWithoutVoices(null);
    try {
      // Set once the whole action is through. If any step of it throws, `imported` stays null and
      // the error is shown instead.
      setImported(await action());
    } catch (error) {
      setFailure(describeError(error));
    } finally {
      // After a failure, too: a project may have come in before it.
      refreshProjects();
      // Released after a failure as well. Otherwise one failed import would block all later ones
      // and hold the dialog open.
      working.current = false;
      setWork(null);
      onBusy(false);
    }
  }
  const take = (file: File) =>
    run('import', async () => {
      // The choice is fixed when the file is taken. The checkbox is off during the import, so the
      // test below sees the same value.
      const project = await importBundle(file, allowVoices);
      // Reached after a successful import, and `run` has cleared the file before it, so the kept
      // file belongs to the project shown as `imported`. With voices allowed there is nothing to
      // offer a second time.
      if (!allowVoices) setWithoutVoices(file);
      return project;
    });
  // Imports the kept file once more. `before` is the copy without voices, which the new one
  // replaces.
  const takeWithVoices = (file: File, before: ImportedProject) =>
    run('import', async () => {
      const project = await importBundle(file, true);
      // The old copy goes after the new one has arrived: if the import throws, the first project
      // is still there. If this deletion throws, both copies exist, and the failure is shown while
      // the refreshed list has them both.
      await deleteProject(before);
      return project;
    });
  // One message at a time: a failed action comes before a list that couldn't be read. Starting
  // another action clears the first and may let the second show again.
  const error = failure ?? (inbox.error && describeError(inbox.error));

  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-4">
      {selected !== null ? (
        <Button variant="outline" className="min-w-0 justify-start" disabled={disabled || packing} onClick={onPack}>
          <Download aria-hidden />
          <span className="truncate">
            {t('mobile.handoff.export')} · <bdi>{selected}</bdi>
          </span>
        </Button>
      ) : (
        <p className="text-muted-foreground">{t('mobile.handoff.choose')}</p>
      )}
      <div className="grid gap-2">
        <Button
          variant="outline"
          className="justify-start"
          disabled={disabled}
          aria-busy={work === 'import'}
          onClick={() => chooser.current?.click()}
        >
          {work === 'import' ? <Spinner /> : <Upload aria-hidden />}
          {t('mobile.handoff.import')}
        </Button>
        <FileChooser
          ref={chooser}
          accept=".odproject,application/zip"
          label={t('mobile.handoff.import')}
          onFile={(file) => void take(file)}
        />
        <label htmlFor={permission} className="flex items-start gap-2">
          <Checkbox
            id={permission}
            className="mt-0.5"
            checked={allowVoices}
            disabled={busy}
            onCheckedChange={setAllowVoices}
          />
          {t('mobile.handoff.permission')}
        </label>
      </div>
      {hasInbox && (
        <section className="grid grid-cols-[minmax(0,1fr)] gap-1 border-t pt-3">
          <div className="flex items-center justify-between">
            <h3 className="font-medium">{t('mobile.handoff.inbox')}</h3>
            <IconTool
              label={t('common.refresh')}
              className="flush-end"
              disabled={busy || inbox.isFetching}
              onClick={() => void inbox.refetch()}
            >
              <RefreshCw />
            </IconTool>
          </div>
          {inbox.data?.map(({ id, title }) => (
            <div key={id} className="flex items-center gap-2">
              <bdi className="min-w-0 flex-1 truncate">{title}</bdi>
              <Button
                variant="outline"
                size="sm"
                disabled={disabled}
                onClick={() => void run(id, () => takeReceived(id))}
              >
                {t('mobile.handoff.import')}
              </Button>
            </div>
          ))}
        </section>
      )}
      {error && (
        <p role="alert" className="wrap-anywhere text-destructive-foreground">
          {error}
        </p>
      )}
      {imported && (
        <output className="flex items-center gap-1.5">
          <CircleCheck aria-hidden className="text-success" />
          <span className="truncate">
            {t('mobile.handoff.imported')} · <bdi>{imported.title}</bdi>
          </span>
        </output>
      )}
      {imported && imported.leftVoices.length > 0 && (
        <Callout
          tone="warning"
          title={t('mobile.handoff.left_voices', { names: joinList(imported.leftVoices) })}
          actions={
            withoutVoices && (
              <Button
                variant="outline"
                size="sm"
                className="h-auto min-h-7 text-start whitespace-normal"
                disabled={disabled}
                onClick={() => void takeWithVoices(withoutVoices, imported)}
              >
                {t('mobile.handoff.permission')}
              </Button>
            )
          }
        />
      )}
    </div>
  );
}
