/*
 * Gives a list of projects its open, dub-saving, rename and pack actions, with the question that
 * is pending and what went wrong. Opening, saving and renaming go through `run`, which holds one
 * action at a time. Packing goes through a lasting save of its own, so the others may still start
 * while it goes on. `locked` stops all four.
 */
import { useState } from 'react';
import { isAbortError } from '#page/lib/api/api-error.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useSaveDub } from '#page/lib/dubbing/saved-dubs.ts';
import { useLastingSave } from '#page/lib/files/lasting-save.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';
import type { ProjectLink } from '#page/lib/projects/open-project.ts';
import { useOpenProject } from '#page/lib/projects/use-open-project.ts';
import { exportBundle } from './bundle-requests.ts';
import { renameProject, requireRest } from './change-rows.ts';
import type { RowQuestionProps } from './row-question.tsx';

interface Asked {
  key: string;
  to: RowQuestionProps['to'];
}

/** Opens and renames projects, one at a time and each after a question, also while one is packed. */
export function useProjectActions(locked: boolean) {
  const { mutateAsync: open } = useOpenProject();
  const { mutateAsync: saveDub } = useSaveDub();
  const [asked, setAsked] = useState<Asked | null>(null);
  const action = useOneAction();
  const bundle = useLastingSave('bundle');

  // A truthy result from `action.run` means failed or busy: the question then stays open and the
  // lists are left as they are. Only success closes it and marks both project lists as stale.
  async function run(work: () => Promise<void>) {
    if (locked || (await action.run(work))) return;
    setAsked(null);
    for (const queryKey of [queryKeys.projects, queryKeys.longformProjects])
      void queryClient.invalidateQueries({ queryKey });
  }
  return {
    asked,
    busy: action.busy,
    bundle,
    failure: action.failure && !isAbortError(action.failure.error) ? action.failure.reason : bundle.failure,
    ask: setAsked,
    dismiss: () => {
      action.dismiss();
      bundle.dismiss();
    },
    open: (project: ProjectLink) =>
      run(async () => {
        requireRest(project);
        await open(project);
      }),
    saveDub: (name: string) => run(() => saveDub({ name, asNew: false })),
    pack: (project: ProjectLink, name: string) => {
      // Checks both flags, as packing doesn't pass through `run`: no second bundle, and none while
      // a project is being opened or renamed.
      if (locked || action.busy || bundle.busy) return;
      setAsked(null);
      action.dismiss();
      void bundle.save(() => exportBundle({ ...project, name }), name);
    },
    rename: (project: ProjectLink, name: string) => run(() => renameProject(project, name)),
  };
}
