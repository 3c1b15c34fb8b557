/*
 * Frames the settings: the navigation on one side, and on the other a header and the outlet where
 * the router puts the current page. The shown path picks the entry of `settingsSections` that
 * gives the title and the header's tool. The navigation can also hand over an element id, which is
 * scrolled to and focused as soon as that element exists.
 */
import { Outlet } from '@tanstack/react-router';
import { ChevronRight } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { SettingsPageTitleContext } from '#page/components/settings/page-title.ts';
import { SettingsContent } from '#page/components/settings/settings-content.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useShownPath } from '#page/lib/pages/shown-path.ts';
import { rememberSettingsRoute } from './last-route.ts';
import { settingsSections } from './sections.ts';
import { SettingsNav } from './settings-nav.tsx';

/** The list of settings pages and, beside it, the one that the address names. */
export function SettingsPage() {
  const { t } = useTranslation();
  const path = useShownPath();
  // An object and not the bare id, so that picking the same setting twice counts as a change: a
  // second `{ id: 'font-label' }` is a new object and runs the effect again.
  const [target, setTarget] = useState<{ id: string } | null>(null);
  // The target already dealt with. Without it, a later change of path could pull the focus back to
  // an old one.
  const reached = useRef<typeof target>(null);
  const section = settingsSections.find(({ to }) => to === path) ?? settingsSections[0]!;
  const title = t(section.label);

  useEffect(() => rememberSettingsRoute(path), [path]);
  useEffect(() => {
    // A setting picked in the search may stand on a page that is still to come.
    const heading = target && target !== reached.current && document.getElementById(target.id);
    // The target stays unreached here, so the next change of path tries it again.
    if (!heading) return;
    reached.current = target;
    heading.scrollIntoView({ block: 'center' });
    heading.focus({ preventScroll: true });
  }, [path, target]);

  return (
    <div className="flex min-h-0 flex-1">
      <SettingsNav onTarget={(id) => setTarget(id === null ? null : { id })} />
      <div className="flex min-w-0 flex-1 flex-col">
        <header data-slot="workspace-header" className="title-bar ps-5 clear-corner">
          <span className="text-muted-foreground">{t('nav.settings')}</span>
          <ChevronRight aria-hidden className="turns size-3.5 text-icon-muted" />
          <h1 className="min-w-0 flex-1 truncate text-base font-semibold tracking-[-0.006em]">{title}</h1>
          {section.tool && <section.tool />}
        </header>
        <SettingsPageTitleContext value={title}>
          <SettingsContent key={section.to}>
            <Outlet />
          </SettingsContent>
        </SettingsPageTitleContext>
      </div>
    </div>
  );
}
