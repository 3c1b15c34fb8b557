import { createRoute, type AnyRoute, type RouteComponent } from '@tanstack/react-router';
import { use } from 'react';
import { isGuest } from '#page/lib/guest.ts';
import { HiddenPagesContext } from '#page/lib/pages/hidden-pages.ts';
import { lazyPage } from '#page/lib/lazy-page.tsx';
import { UNKNOWN_BELOW } from '#page/lib/pages/shown-path.ts';
import { settingsPages, type SettingsPageEntry, type SettingsSubpage } from './pages.ts';

const lazySections = (page: SettingsSubpage): RouteComponent =>
  lazyPage(async () => (await import('./sections.tsx')).loadSections(page));

/** What stands at the address of a page, or of one below it, which is there only while its parent is. */
function componentOf(page: SettingsSubpage, { to, useShown }: SettingsPageEntry): RouteComponent {
  const Page = lazySections(page);
  if (!useShown && !isGuest()) return Page;
  const First = lazySections(settingsPages[0]!);
  const PageOrFirst = () => (use(HiddenPagesContext).includes(to) ? <First /> : <Page />);
  return Object.assign(PageOrFirst, { preload: Page.preload });
}

/** A route for every page of the settings and every page below one. */
export const settingsRoutes = (getParentRoute: () => AnyRoute): AnyRoute[] =>
  settingsPages.flatMap((page) => {
    const { to, below = [] } = page;
    const route = (path: string, component: RouteComponent) =>
      createRoute({ getParentRoute, path: path.slice('/settings'.length), component });
    const component = componentOf(page, page);
    return [
      route(to, component),
      ...below.map((subpage) => route(subpage.to, componentOf(subpage, page))),
      ...(below.length > 0 ? [route(`${to}/${UNKNOWN_BELOW}`, component)] : []),
    ];
  });
