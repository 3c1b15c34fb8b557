/*
 * Puts a title bar and a page column around the recovery content it is given. The title comes from
 * the first part of the shown path, while inside a settings page the content is returned bare.
 */
import { use, type ReactNode } from 'react';
import { SettingsPageTitleContext } from '#page/components/settings/page-title.ts';
import { PageColumn } from '#page/components/workspace/page-column.tsx';
import { WorkspaceHeader } from '#page/components/workspace/workspace-header.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useShownPath } from '#page/lib/pages/shown-path.ts';
import { workspaces } from '../workspaces.ts';

/** What helps after a page has failed, under that page's name. */
export function RouteError({ children }: { children: ReactNode }) {
  const { t } = useTranslation();
  // Only the first segment counts: "/settings/models/tts" gives "/settings", and "/" gives "/". A
  // room that no workspace has leaves the title undefined and the header empty.
  const room = `/${useShownPath().split('/')[1]}`;
  if (use(SettingsPageTitleContext) !== null) return children;
  const title = room === '/settings' ? 'nav.settings' : workspaces.find(({ path }) => path === room)?.title;
  return (
    <>
      <WorkspaceHeader>{title && <h1>{t(title)}</h1>}</WorkspaceHeader>
      <PageColumn>{children}</PageColumn>
    </>
  );
}
