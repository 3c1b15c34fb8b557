import { createRoute, type AnyRoute, type RouteComponent } from '@tanstack/react-router';
import { lazyPage } from '#page/lib/lazy-page.tsx';
import { UNKNOWN_BELOW } from '#page/lib/pages/shown-path.ts';
import { settingsPages, type SettingsPageEntry, type SettingsSubpage } from './pages.ts';

/** All sections of a page come together, so that none pushes another away. */
const sectionsOf = ({ sections }: SettingsSubpage): RouteComponent =>
  lazyPage(async () => {
    const parts = await Promise.all(sections.map(({ load }) => load()));
    return () => parts.map((Part, row) => <Part key={row} />);
  });

function componentOf(page: SettingsPageEntry): RouteComponent {
  const Page = sectionsOf(page);
  const { useShown } = page;
  if (!useShown) return Page;
  const First = sectionsOf(settingsPages[0]!);
  const PageOrFirst = () => (useShown() ? <Page /> : <First />);
  return Object.assign(PageOrFirst, { preload: Page.preload });
}

/** A route for every page of the settings and every page below one. */
export const settingsRoutes = (getParentRoute: () => AnyRoute): AnyRoute[] =>
  settingsPages.flatMap((page) => {
    const { to, below = [] } = page;
    const route = (path: string, component: RouteComponent) =>
      createRoute({ getParentRoute, path: path.slice('/settings'.length), component });
    const component = componentOf(page);
    return [
      route(to, component),
      ...below.map((subpage) => route(subpage.to, sectionsOf(subpage))),
      ...(below.length > 0 ? [route(`${to}/${UNKNOWN_BELOW}`, component)] : []),
    ];
  });
