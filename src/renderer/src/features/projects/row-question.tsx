/*
 * Asks its question in the row itself: `RowQuestion` shows either the shared question about
 * opening or a small form for a new name. It changes nothing on its own; answers go up through the
 * callbacks, and `busy` and `locked` come down from the page.
 */
import { useState, type SyntheticEvent } from 'react';
import { OpenProjectQuestion } from '#page/components/open-project-question.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { isImeComposing } from '#page/lib/ime.ts';
import type { ProjectKind } from '#page/lib/projects/open-project.ts';

export interface RowQuestionProps {
  name: string;
  kind: ProjectKind;
  /** What is asked. */
  to: 'open' | 'rename';
  busy: boolean;
  locked: boolean;
  onOpen: () => void;
  onRename: (name: string) => void;
  onCancel: () => void;
}

/** Below a project that is about to be opened or renamed. */
export function RowQuestion({ name, kind, to, busy, locked, onOpen, onRename, onCancel }: RowQuestionProps) {
  if (to === 'rename')
    return <RenameField name={name} busy={busy} locked={locked} onRename={onRename} onCancel={onCancel} />;
  return <OpenProjectQuestion name={name} kind={kind} busy={busy || locked} onOpen={onOpen} onCancel={onCancel} />;
}

function RenameField({ name, busy, locked, onRename, onCancel }: Omit<RowQuestionProps, 'to' | 'kind' | 'onOpen'>) {
  const { t } = useTranslation();
  // Starts from the present name and then belongs to the form, so a refreshed list does not
  // overwrite what is being typed.
  const [typed, setTyped] = useState(name);
  // Trimming serves the test alone: a name of blanks is refused, while `onRename` gets the text as
  // typed.
  const ready = typed.trim() !== '' && !locked;
  const submit = (event: SyntheticEvent) => {
    // Keeps the browser from sending the form and loading the page anew.
    event.preventDefault();
    if (ready) onRename(typed);
  };
  return (
    <form className="flex flex-wrap items-center justify-end gap-2" onSubmit={submit}>
      <Input
        dir="auto"
        // oxlint-disable-next-line jsx-a11y/no-autofocus -- somebody has just asked to type here
        autoFocus
        aria-label={t('stories.projectName')}
        className="min-w-48 flex-1 text-page-start"
        value={typed}
        disabled={busy}
        onValueChange={setTyped}
        onFocus={({ currentTarget }) => currentTarget.select()}
        onKeyDown={(event) => {
          // While an input method is composing, Escape ends the composition and must not close the
          // form with it.
          if (event.key === 'Escape' && !isImeComposing(event)) onCancel();
        }}
      />
      <Button type="button" variant="outline" disabled={busy} onClick={onCancel}>
        {t('common.cancel')}
      </Button>
      <Button type="submit" disabled={!ready} aria-busy={busy}>
        {t('sidebar.rename_save')}
      </Button>
    </form>
  );
}
