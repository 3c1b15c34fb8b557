import { Outlet } from '@tanstack/react-router';
import { ChevronRight } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { SettingsPageTitleContext } from '#page/components/settings/page-title.ts';
import { SettingsContent } from '#page/components/settings/settings-content.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { useAddressedPart, useShownPath } from '#page/lib/pages/shown-path.ts';
import { rememberSettingsRoute } from './last-route.ts';
import { reachSetting, type Target } from './reach-setting.ts';
import { SettingsNav } from './settings-nav.tsx';
import { settingsPlace, useSettingsPages } from './use-settings-pages.ts';

const Separator = () => <ChevronRight aria-hidden className="turns size-3.5 text-icon-muted" />;

/** The setting that was picked in the search. */
function useSettingTarget(path: string) {
  const [target, setTarget] = useState<Target | null>(null);
  const reached = useRef<typeof target>(null);
  useEffect(() => {
    if (!target || target === reached.current) return;
    return reachSetting(target, () => void (reached.current = target));
  }, [path, target]);
  // The same setting may be picked again.
  return (field: Target | null) => setTarget(field && { ...field });
}

/** Brings the setting into view that a link has named. By itself, as the address changes before the page does. */
function AddressedSetting() {
  const addressed = useAddressedPart();
  useEffect(() => (addressed.hash ? reachSetting({ target: addressed.hash }) : undefined), [addressed]);
  return null;
}

/** The list of settings pages and, beside it, the one that the address names. */
export function SettingsPage() {
  const { t } = useTranslation();
  const path = useShownPath();
  const onTarget = useSettingTarget(path);
  const pages = useSettingsPages();
  const { page, parent } = settingsPlace(pages, path);
  const { tool: Tool } = page;
  const title = t(page.label);
  useEffect(() => rememberSettingsRoute(path), [path]);

  return (
    <div className="flex min-h-0 flex-1 @max-[32rem]/workspace:flex-col">
      <AddressedSetting />
      <SettingsNav pages={pages} shown={page} onTarget={onTarget} />
      <div className="flex min-h-0 min-w-0 flex-1 flex-col">
        <header data-slot="workspace-header" className="title-bar ps-5 clear-corner">
          <span className="text-muted-foreground">{t('nav.settings')}</span>
          <Separator />
          {parent && (
            <>
              <PageLink to={parent.to} current={false} className="text-muted-foreground hover:text-foreground">
                {t(parent.label)}
              </PageLink>
              <Separator />
            </>
          )}
          {/* Anew for each page, so that it is read out again. */}
          <h1 key={page.to} className="min-w-0 flex-1 truncate text-base font-semibold tracking-[-0.006em]">
            {title}
          </h1>
          {Tool && <Tool />}
        </header>
        <SettingsPageTitleContext value={title}>
          <SettingsContent key={page.to} fullBleed={page.fullHeight}>
            <Outlet />
          </SettingsContent>
        </SettingsPageTitleContext>
      </div>
    </div>
  );
}
