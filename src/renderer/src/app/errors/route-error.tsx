import { useRouter, type ErrorComponentProps } from '@tanstack/react-router';
import { use, useEffect } from 'react';
import { SettingsPageTitleContext } from '#page/components/settings/page-title.ts';
import { PageColumn } from '#page/components/workspace/page-column.tsx';
import { WorkspaceHeader } from '#page/components/workspace/workspace-header.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { reportFailedPart } from '#page/lib/diagnostics/error-recovery.ts';
import { useShownPath } from '#page/lib/pages/shown-path.ts';
import { workspaces } from '../workspaces.ts';
import { ErrorRecovery } from './error-recovery.tsx';

/** Takes the place of a page that failed, under the page's name; the frame around it stays in use. */
export function RouteError({ error }: ErrorComponentProps) {
  const { t } = useTranslation();
  const router = useRouter();
  const room = `/${useShownPath().split('/')[1]}`;
  const inSettings = use(SettingsPageTitleContext) !== null;
  useEffect(() => reportFailedPart(error, true), [error]);

  const recovery = <ErrorRecovery error={error} reset={() => void router.invalidate()} />;
  if (inSettings) return recovery;
  const title = room === '/settings' ? 'nav.settings' : workspaces.find(({ path }) => path === room)?.title;
  return (
    <>
      <WorkspaceHeader>{title && <h1>{t(title)}</h1>}</WorkspaceHeader>
      <PageColumn>{recovery}</PageColumn>
    </>
  );
}
