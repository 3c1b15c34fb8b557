/*
 * A form that saves the open dub under a name, through useSaveDub, whose pending and error states
 * it shows. Submitting sends `asNew` as false; the second button, there only for a dub linked to a
 * project, sends it as true. The name in the field is worked out on each render from what was
 * typed and the dub's usual name.
 */
import { Save } from 'lucide-react';
import { useState, type FormEvent } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { Field, FieldLabel } from '#page/components/ui/field.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError, isAbortError } from '#page/lib/api/api-error.ts';
import { useDub } from '#page/lib/dubbing/dub-session.ts';
import { useDubProjectsLocked, useSaveDub } from '#page/lib/dubbing/saved-dubs.ts';

/** Keeps the open dub on the backend, under a name. */
export function DubSaveProject() {
  const { t } = useTranslation();
  const hasJob = useDub(({ jobId }) => jobId !== null);
  const isLinked = useDub(({ project }) => project !== undefined);
  const isSaved = useDub((session) => session.isSaved);
  const usualName = useDub(({ project, filename }) => project?.name ?? filename);
  // What was typed for one dub is no name for the next.
  const [typed, setTyped] = useState<{ name: string; usualName: string } | null>(null);
  const save = useSaveDub();
  const disabled = useDubProjectsLocked() || save.isPending;
  // Typed text holds only for the usual name that it was typed over. "Take 2" typed over
  // "film.mp4" is passed by once the usual name is "other.mp4", and the field shows that, with no
  // effect to reset it.
  const name = typed?.usualName === usualName ? typed.name : usualName;
  // A name of spaces alone counts as none. This stops the buttons and `saveAs` but not the field,
  // so an emptied name can be typed anew.
  const incomplete = disabled || !name.trim();
  // Has to stay below the hooks, which React needs in the same order on each render.
  if (!hasJob) return null;

  const saveAs = (asNew: boolean) => {
    // The typed name is let go only on success; after a failed save it is still there to try
    // again.
    if (!incomplete) save.mutate({ name, asNew }, { onSuccess: () => setTyped(null) });
  };
  const submit = (event: FormEvent) => {
    // Otherwise the browser would submit the form itself and load the page anew.
    event.preventDefault();
    saveAs(false);
  };
  return (
    <form className="grid gap-2 px-2 pb-3" onSubmit={submit}>
      <Field disabled={disabled}>
        <FieldLabel>{t('sidebar.save_project')}</FieldLabel>
        <Input dir="auto" value={name} onValueChange={(next) => setTyped({ name: next, usualName })} />
      </Field>
      <div className="flex flex-wrap gap-2">
        <Button type="submit" variant="outline" disabled={incomplete} aria-busy={save.isPending}>
          {save.isPending ? <Spinner /> : <Save aria-hidden />}
          {t('common.save')}
        </Button>
        {isLinked && (
          <Button variant="ghost" disabled={incomplete} onClick={() => saveAs(true)}>
            {t('sidebar.save_new_project')}
          </Button>
        )}
      </div>
      {isLinked && isSaved !== undefined && (
        <output className="text-xs text-muted-foreground">
          {t(isSaved ? 'app.toast_project_saved' : 'sidebar.changed_since_saved')}
        </output>
      )}
      {save.isError && !isAbortError(save.error) && (
        <p role="alert" className="text-xs wrap-anywhere text-destructive-foreground">
          {describeError(save.error)}
        </p>
      )}
    </form>
  );
}
