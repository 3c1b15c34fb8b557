import { useRef, useState } from 'react';
import { describeError, isAbortError } from '#page/lib/api/api-error.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useSaveDub } from '#page/lib/dubbing/saved-dubs.ts';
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
  const [busy, setBusy] = useState(false);
  /** The name of the project that is being packed. */
  const [bundling, setBundling] = useState<string | null>(null);
  const [failure, setFailure] = useState<string | null>(null);
  const working = useRef(false);

  async function run(work: () => Promise<void>) {
    if (working.current || locked) return;
    working.current = true;
    setBusy(true);
    setFailure(null);
    try {
      await work();
      setAsked(null);
      for (const queryKey of [queryKeys.projects, queryKeys.longformProjects])
        void queryClient.invalidateQueries({ queryKey });
    } catch (error) {
      if (!isAbortError(error)) setFailure(describeError(error));
    } finally {
      working.current = false;
      setBusy(false);
      setBundling(null);
    }
  }
  return {
    asked,
    busy,
    bundling,
    failure,
    ask: setAsked,
    dismiss: () => setFailure(null),
    open: (project: ProjectLink) =>
      run(async () => {
        requireRest(project);
        await open(project);
      }),
    saveDub: (name: string) => run(() => saveDub({ name, asNew: false })),
    bundle: (project: ProjectLink, name: string) =>
      run(() => {
        setBundling(name);
        return exportBundle({ ...project, name });
      }),
    rename: (project: ProjectLink, name: string) => run(() => renameProject(project, name)),
  };
}
