/*
 * Draws the dialog that asks for a summary and lists what a report carries. The summary belongs to
 * the caller and goes back through `onSummaryChange`, so it outlasts the dialog. `ReportForm`
 * itself remembers only whether a blank summary was submitted; a valid submit closes the dialog
 * and then calls `onSubmit`. After a failed installation the form also names that failure in the
 * list and offers `SaveDiagnostics`, which runs apart from the report.
 */
import { useState, type FormEvent } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { useBackendStatus } from '#page/lib/backend/status.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';
import { saveSetupLog } from '#page/lib/report/save-setup-log.ts';
import { FailureNote } from '../settings/failure-note.tsx';
import { Button } from '../ui/button.tsx';
import {
  Dialog,
  DialogClose,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '../ui/dialog.tsx';
import { Field, FieldError, FieldLabel } from '../ui/field.tsx';
import { Input } from '../ui/input.tsx';

/**
 * Limits typing and pasting only: browsers don't cut a value that code sets, so the button
 * shortens its prefilled text itself.
 */
const MOST_CHARS = 120;
/**
 * These keys are only drawn as list items and don't decide what is sent, so a change to a report's
 * content has to be made here as well.
 */
const SENT = [
  'reportBug.sent_app',
  'reportBug.sent_system',
  'reportBug.sent_engines',
  'reportBug.sent_logs',
  'reportBug.sent_pages',
] as const;

interface ReportDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  summary: string;
  onSummaryChange: (summary: string) => void;
  onSubmit: () => void;
}

/** Asks what went wrong, and says what goes along before anything does. */
export function ReportDialog({ open, onOpenChange, ...form }: ReportDialogProps) {
  const { t } = useTranslation();
  return (
    <Dialog open={open} onOpenChange={(next) => onOpenChange(next)}>
      <DialogContent showCloseButton={false} className="sm:max-w-md">
        <DialogHeader>
          <DialogTitle>{t('reportBug.label')}</DialogTitle>
          <DialogDescription>{t('reportBug.title')}</DialogDescription>
        </DialogHeader>
        <ReportForm {...form} close={() => onOpenChange(false)} />
      </DialogContent>
    </Dialog>
  );
}

/**
 * The form can only close the dialog, never open it, so it gets `close` in place of the open state
 * and its setter.
 */
type ReportFormProps = Omit<ReportDialogProps, 'open' | 'onOpenChange'> & { close: () => void };

function ReportForm({ summary, onSummaryChange, onSubmit, close }: ReportFormProps) {
  const { t } = useTranslation();
  const { failure } = useBackendStatus();
  const [missing, setMissing] = useState(false);
  // A failure counts only if `hadWorked` is false, so a backend that worked and then failed adds
  // neither the list item nor the diagnostics button. Without a bridge both stay away too.
  const installFailed = failure !== undefined && !failure.hadWorked && getBridge() !== null;

  const submit = (event: FormEvent) => {
    // Keeps the browser from sending the form itself, which would load the page anew.
    event.preventDefault();
    // `noValidate` turns off the browser's own check of `required`, so blank input is caught here.
    // Three spaces trim to an empty string: the error shows and the dialog stays open.
    if (!summary.trim()) return setMissing(true);
    // Closes first, because `onSubmit` may lead to another dialog, and the two shouldn't stand
    // over each other.
    close();
    onSubmit();
  };
  return (
    <form noValidate onSubmit={submit} className="grid gap-5">
      <Field invalid={missing}>
        <FieldLabel>{t('reportBug.summary_label')}</FieldLabel>
        <Input
          id="report-bug-summary"
          // The dialog is open for this alone.
          // oxlint-disable-next-line jsx-a11y/no-autofocus
          autoFocus
          required
          autoComplete="off"
          maxLength={MOST_CHARS}
          placeholder={t('reportBug.summary_placeholder')}
          value={summary}
          // What was thrown says less than a person does: the first letter takes its place.
          onFocus={({ target }) => target.select()}
          onValueChange={(text) => {
            onSummaryChange(text);
            // Any edit takes the error away, even one that leaves the field blank; the next submit
            // checks again.
            setMissing(false);
          }}
        />
        <FieldError match={missing} id="report-bug-summary-error" role="alert">
          {t('reportBug.summary_required')}
        </FieldError>
      </Field>
      <section aria-labelledby="report-bug-sent" className="grid gap-2 rounded-md bg-muted p-3 text-xs">
        <h3 id="report-bug-sent" className="font-medium">
          {t('reportBug.sent_title')}
        </h3>
        <ul className="ms-4 grid list-disc gap-0.5 text-muted-foreground">
          {[...SENT, ...(installFailed ? (['reportBug.sent_install_failure'] as const) : [])].map((key) => (
            <li key={key}>{t(key)}</li>
          ))}
        </ul>
        <p className="text-muted-foreground">{t('reportBug.not_sent')}</p>
      </section>
      {installFailed && <SaveDiagnostics />}
      <DialogFooter>
        <DialogClose render={<Button variant="outline" />}>{t('common.cancel')}</DialogClose>
        <Button type="submit">{t('reportBug.submit')}</Button>
      </DialogFooter>
    </form>
  );
}

/** The address of a report has no room for them. */
function SaveDiagnostics() {
  const { t } = useTranslation();
  // An action of its own, so a failed save is told beneath this button and doesn't count as a
  // failure of the report.
  const { run, busy, failure } = useOneAction();
  return (
    <div className="grid justify-items-start gap-1.5">
      <Button size="sm" variant="outline" disabled={busy} aria-busy={busy} onClick={() => void run(saveSetupLog)}>
        {t('reportBug.save_diagnostics')}
      </Button>
      <FailureNote failure={failure} title={t('reportBug.save_diagnostics_failed')} />
    </div>
  );
}
