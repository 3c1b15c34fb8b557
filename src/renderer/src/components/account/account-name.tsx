/*
 * Switches between the shown name with a pencil and a small form that edits it. One state decides
 * which: `draft` is undefined while nothing is edited and a string, even an empty one, while the
 * form is open. Saving goes through `useOneAction`, which supplies the busy flag and the failure
 * shown below either view. Without `onRename` the name can only be read.
 */
import { Check, Pencil, X } from 'lucide-react';
import { useState, type FormEvent, type KeyboardEvent } from 'react';
import { FailureNote } from '#page/components/settings/failure-note.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cleanDisplayName, NAME_CHARS } from '#page/lib/account/names.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';

interface AccountNameProps {
  /** What is shown: the name or, without one, the mail address. */
  shown: string;
  /**
   * Null when the person has set no name; `shown` then holds something else, and the field starts
   * empty.
   */
  displayName: string | null;
  /** Fails when the cloud refuses the name. */
  onRename: ((name: string) => Promise<void>) | undefined;
}

/** The person's name, changed in its own place. */
export function AccountName({ shown, displayName, onRename }: AccountNameProps) {
  const { t } = useTranslation();
  const [draft, setDraft] = useState<string>();
  // Never goes back to false. The pencil is mounted anew when the form closes and takes the focus
  // only if this is set, so the first display of the page doesn't steal it.
  const [edited, setEdited] = useState(false);
  const { run, busy: saving, failure, dismiss } = useOneAction();
  // The cleaned draft is what gets judged and sent, not the raw input. When it comes out empty,
  // the save button is disabled and `save` returns early.
  const name = cleanDisplayName(draft ?? '');

  const edit = () => {
    // A failure from an earlier attempt would otherwise stay below the newly opened form.
    dismiss();
    setEdited(true);
    // Starts from `displayName`, not from `shown`, so that a mail address standing in for a name
    // isn't offered as the name.
    setDraft(displayName ?? '');
  };
  const leave = () => setDraft(undefined);
  async function save(event: FormEvent) {
    // Without this the browser would submit the form itself and reload the page.
    event.preventDefault();
    if (!onRename || !name) return;
    // An unchanged name closes the form without a request.
    if (name === displayName) return leave();
    // `run` gives a falsy result on success, which closes the form. Otherwise it stays open with
    // the draft, so the person can correct it and try again.
    if (!(await run(() => onRename(name)))) leave();
  }
  function onKeyDown(event: KeyboardEvent) {
    if (event.key !== 'Escape') return;
    event.preventDefault();
    leave();
  }

  return (
    <>
      {draft === undefined || !onRename ? (
        <div className="flex min-h-8 items-center gap-1">
          <span className="min-w-0 truncate font-medium" title={shown}>
            {shown}
          </span>
          {onRename && (
            <IconTool
              label={t('account.edit_name')}
              size="icon-xs"
              // oxlint-disable-next-line jsx-a11y/no-autofocus -- where the focus came from before the field
              autoFocus={edited}
              onClick={edit}
            >
              <Pencil aria-hidden />
            </IconTool>
          )}
        </div>
      ) : (
        <form className="mb-1 flex items-center gap-1" onSubmit={(event) => void save(event)}>
          <Input
            // oxlint-disable-next-line jsx-a11y/no-autofocus -- somebody has just asked for this field
            autoFocus
            aria-label={t('account.name_label')}
            className="max-w-64"
            value={draft}
            maxLength={NAME_CHARS}
            disabled={saving}
            onChange={(event) => setDraft(event.target.value)}
            onKeyDown={onKeyDown}
          />
          <Button
            type="submit"
            variant="ghost"
            size="icon-sm"
            aria-label={t('common.save')}
            title={t('common.save')}
            aria-busy={saving}
            disabled={!name || saving}
          >
            {saving ? <Spinner /> : <Check aria-hidden />}
          </Button>
          <IconTool label={t('account.cancel')} disabled={saving} onClick={leave}>
            <X aria-hidden />
          </IconTool>
        </form>
      )}
      <FailureNote failure={failure} title={t('account.rename_failed')} />
    </>
  );
}
