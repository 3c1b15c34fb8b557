import { PanelLeftClose, PanelLeftOpen } from 'lucide-react';
import { IconTool } from './icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { isMac } from '#page/lib/bridge.ts';
import { useWorkspaceSidebarState } from '#page/lib/layout/sidebar-state.ts';

/** Opens and folds the navigation. On a Mac the window's own buttons take its place. */
export function SidebarToggle() {
  const { t } = useTranslation();
  const { compact, setOpen } = useWorkspaceSidebarState();
  if (isMac()) return null;
  // Its neighbour in the slim navigation has the general name.
  const label = `${compact ? t('paneActions.expand') : t('paneActions.collapse')} · ${t('nav.workspaces')}`;
  return (
    <IconTool label={label} hint={t('clone.toggle_sidebar')} aria-expanded={!compact} onClick={() => setOpen(compact)}>
      {compact ? <PanelLeftOpen className="turns" /> : <PanelLeftClose className="turns" />}
    </IconTool>
  );
}
