import { useMutation } from '@tanstack/react-query';
import { useEffect, useRef } from 'react';
import { usePages } from '../pages/use-pages.ts';
import { openProject, workspaceOf, type ProjectLink } from './open-project.ts';

/** Opens a saved project and goes to its workspace. Leaving the page gives up. */
export function useOpenProject() {
  const { navigate } = usePages();
  const request = useRef<AbortController>(undefined);
  useEffect(() => () => request.current?.abort(), []);
  return useMutation({
    mutationFn: (link: ProjectLink) => openProject(link, (request.current = new AbortController()).signal),
    onSuccess: (_, { kind }) => navigate(workspaceOf(kind)),
  });
}
