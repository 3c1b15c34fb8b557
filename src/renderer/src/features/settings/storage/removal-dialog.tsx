import { useState } from 'react';
import { Callout } from '#page/components/ui/callout.tsx';
import { Field, FieldLabel } from '#page/components/ui/field.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { describeError } from '#page/lib/api/api-error.ts';
import { fmtBytes } from '#page/lib/format/bytes.ts';
import { fold } from '#page/lib/format/fold.ts';
import { toast } from '#page/lib/toast.ts';
import { WorkDialog } from './work-dialog.tsx';

interface RemovalDialogProps {
  title: string;
  description: string;
  /** All that will go; without a size where there is nothing on the disk to measure. */
  entries: readonly { key: string; label: string; bytes?: number | undefined }[];
  warning?: string | false | undefined;
  /** What nobody types by accident, for what cannot be had again. */
  word?: { text: string; prompt: string } | undefined;
  confirmLabel: string;
  /** When it succeeds, this page is about to go: the dialog stays as it is. */
  onConfirm: () => Promise<void>;
  failed: (message: string) => string;
  onClose: () => void;
}

/** In capitals first: some languages have small letters that others fold differently. */
const plain = (text: string) => fold(text.trim().toUpperCase());

/** The question before a removal, and the place where it is waited for. */
export function RemovalDialog({ entries, warning, word, onConfirm, failed, onClose, ...question }: RemovalDialogProps) {
  const [typed, setTyped] = useState('');
  const [busy, setBusy] = useState(false);

  async function confirm() {
    setBusy(true);
    try {
      await onConfirm();
    } catch (error) {
      toast.error(failed(describeError(error)));
      setBusy(false);
    }
  }

  return (
    <WorkDialog
      {...question}
      open
      busy={busy}
      destructive
      disabled={word !== undefined && plain(typed) !== plain(word.text)}
      onConfirm={() => void confirm()}
      onClose={onClose}
    >
      <ul className="max-h-56 overflow-y-auto rounded-md border bg-card px-3 py-1.5 text-xs">
        {entries.map(({ key, label, bytes }) => (
          <li key={key} className="flex justify-between gap-4 py-1">
            <span>{label}</span>
            {bytes !== undefined && <bdi className="text-muted-foreground tabular-nums">{fmtBytes(bytes)}</bdi>}
          </li>
        ))}
      </ul>
      {warning && <Callout tone="error" title={warning} />}
      {word && (
        <Field>
          <FieldLabel>{word.prompt}</FieldLabel>
          <Input autoComplete="off" spellCheck={false} value={typed} disabled={busy} onValueChange={setTyped} />
        </Field>
      )}
    </WorkDialog>
  );
}
