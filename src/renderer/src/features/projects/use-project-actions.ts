import { useState } from 'react';
import { isAbortError } from '#page/lib/api/api-error.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useSaveDub } from '#page/lib/dubbing/saved-dubs.ts';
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

/** Opens and renames projects, one at a time and each after a question. */
export function useProjectActions(locked: boolean) {
  const { mutateAsync: open } = useOpenProject();
  const { mutateAsync: saveDub } = useSaveDub();
  const [asked, setAsked] = useState<Asked | null>(null);
  const action = useOneAction();

  async function run(work: () => Promise<void>, bundling?: string) {
    if (locked || (await action.run(work, bundling))) return;
    setAsked(null);
    for (const queryKey of [queryKeys.projects, queryKeys.longformProjects])
      void queryClient.invalidateQueries({ queryKey });
  }
  return {
    asked,
    busy: action.busy,
    /** The name of the project that is being packed. */
    bundling: action.running,
    failure: action.failure && !isAbortError(action.failure.error) ? action.failure.reason : null,
    ask: setAsked,
    dismiss: action.dismiss,
    open: (project: ProjectLink) =>
      run(async () => {
        requireRest(project);
        await open(project);
      }),
    saveDub: (name: string) => run(() => saveDub({ name, asNew: false })),
    bundle: (project: ProjectLink, name: string) => run(() => exportBundle({ ...project, name }), name),
    rename: (project: ProjectLink, name: string) => run(() => renameProject(project, name)),
  };
}
