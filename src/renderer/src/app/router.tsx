import { createHashHistory, createRootRoute, createRoute, createRouter, redirect } from '@tanstack/react-router';
import { readLastSettingsRoute } from '#page/features/settings/last-route.ts';
import { settingsSections } from '#page/features/settings/sections.ts';
import { lazyPage } from '#page/lib/lazy-page.tsx';
import { UNKNOWN_PATH } from '#page/lib/pages/shown-path.ts';
import { NotFoundPage } from './errors/not-found-page.tsx';
import { RouteError } from './errors/route-error.tsx';
import { AppShell } from './shell/app-shell.tsx';
import { workspaces } from './workspaces.ts';

const rootRoute = createRootRoute({ component: AppShell });
const getParentRoute = () => rootRoute;

/** Goes on to another page, without a step of its own for the way back. */
const redirectTo = (path: () => string) => () => {
  throw redirect({ to: path(), replace: true });
};

const settingsRoute = createRoute({
  getParentRoute,
  path: '/settings',
  component: lazyPage(async () => (await import('#page/features/settings/settings-page.tsx')).SettingsPage),
});
const settingsRoutes = [
  createRoute({ getParentRoute: () => settingsRoute, path: '/', beforeLoad: redirectTo(readLastSettingsRoute) }),
  ...settingsSections.map(({ to, load }) =>
    createRoute({
      getParentRoute: () => settingsRoute,
      path: to.slice('/settings'.length),
      component: lazyPage(load),
    }),
  ),
];

export const routeTree = rootRoute.addChildren([
  ...workspaces.map(({ path, load }) => createRoute({ getParentRoute, path, component: lazyPage(load) })),
  // There is no page of its own for the start yet.
  createRoute({ getParentRoute, path: '/', beforeLoad: redirectTo(() => workspaces[0]!.path) }),
  settingsRoute.addChildren(settingsRoutes),
  createRoute({ getParentRoute, path: UNKNOWN_PATH, component: NotFoundPage }),
]);

/** The one document is served for every address, so pages are told apart by the part behind "#". */
export const router = createRouter({
  routeTree,
  history: createHashHistory(),
  defaultPreload: 'intent',
  defaultPreloadDelay: 50,
  defaultErrorComponent: RouteError,
  scrollRestoration: false,
});
