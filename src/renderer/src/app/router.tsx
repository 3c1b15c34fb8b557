import { createHashHistory, createRootRoute, createRoute, createRouter, redirect } from '@tanstack/react-router';
import { lazyPage } from '#page/lib/lazy-page.tsx';
import { UNKNOWN_PATH } from '#page/lib/layout/shown-path.ts';
import { NotFoundPage } from './not-found-page.tsx';
import { AppShell } from './shell/app-shell.tsx';
import { workspaces } from './workspaces.ts';

const rootRoute = createRootRoute({ component: AppShell });
const getParentRoute = () => rootRoute;

export const routeTree = rootRoute.addChildren([
  ...workspaces.map(({ path, load }) => createRoute({ getParentRoute, path, component: lazyPage(load) })),
  createRoute({
    getParentRoute,
    path: '/',
    beforeLoad: () => {
      throw redirect({ to: workspaces[0]!.path, replace: true });
    },
  }),
  createRoute({ getParentRoute, path: UNKNOWN_PATH, component: NotFoundPage }),
]);

/** The one document is served for every address, so pages are told apart by the part behind "#". */
export const router = createRouter({
  routeTree,
  history: createHashHistory(),
  defaultPreload: 'intent',
  defaultPreloadDelay: 50,
  scrollRestoration: false,
});
