/*
 * Lists saved dubs as buttons that open one in place of the current project. If there is work that
 * opening would replace, a click first puts a question under that row, and its confirmation starts
 * the same mutation as a direct click. All rows share that mutation, so one opening disables the
 * whole list, and a failure is told once below it.
 */
import { Film } from 'lucide-react';
import { useState } from 'react';
import { describeError, isAbortError } from '#page/lib/api/api-error.ts';
import { cn } from '#page/lib/cn.ts';
import { useDub } from '#page/lib/dubbing/dub-session.ts';
import { useDubProjectsLocked } from '#page/lib/dubbing/saved-dubs.ts';
import { holdsWork } from '#page/lib/projects/open-project.ts';
import { useOpenProject } from '#page/lib/projects/use-open-project.ts';
import { OpenProjectQuestion } from '../open-project-question.tsx';
import { listRow } from '../ui/list-row.ts';
import { Spinner } from '../ui/spinner.tsx';

interface SavedDubListProps {
  dubs: readonly { id: string; name: string; detail: string }[];
}

/** Saved dubs, each of which can be opened in the place of the one at work. */
export function SavedDubList({ dubs }: SavedDubListProps) {
  // The id of the row whose question is open. Being a single value, it lets a click on another row
  // move the question there. A lock hides the question without clearing this, so it comes back
  // when the lock ends.
  const [asked, setAsked] = useState<string | null>(null);
  const { mutate, isPending, variables, error } = useOpenProject();
  const locked = useDubProjectsLocked();
  // Marks the row of the project at work; that row can still be clicked.
  const current = useDub(({ project }) => project?.id);
  // The question closes on success only. After a failure it stays, so the user can confirm again
  // or cancel.
  const open = (id: string) => mutate({ id, kind: 'dub' }, { onSuccess: () => setAsked(null) });
  return (
    <>
      {dubs.map(({ id, name, detail }) => {
        // `variables` holds what the shared mutation was last called with, which tells the row
        // being opened from those that are merely disabled.
        const opening = isPending && variables.id === id;
        return (
          <div key={id}>
            <button
              type="button"
              aria-current={id === current ? 'true' : undefined}
              aria-busy={opening}
              className={cn(listRow, 'py-1.5 disabled:opacity-50')}
              disabled={isPending || locked}
              onClick={() => (holdsWork('dub') ? setAsked(id) : open(id))}
            >
              {opening ? <Spinner /> : <Film aria-hidden />}
              <span className="grid min-w-0 flex-1">
                <span dir="auto" title={name} className="truncate text-page-start">
                  {name}
                </span>
                {detail && <span className="text-xs font-normal text-muted-foreground">{detail}</span>}
              </span>
            </button>
            {asked === id && !locked && (
              <OpenProjectQuestion
                className="p-2"
                name={name}
                kind="dub"
                busy={isPending}
                onOpen={() => open(id)}
                onCancel={() => setAsked(null)}
              />
            )}
          </div>
        );
      })}
      {error && !isAbortError(error) && (
        <p role="alert" className="px-2 py-1 wrap-anywhere text-destructive-foreground">
          {describeError(error)}
        </p>
      )}
    </>
  );
}
