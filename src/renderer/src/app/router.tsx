/*
 * Puts every page of the window under one root route, whose component is the shell, and makes the
 * router that runs them. Workspaces and their subpages become sibling routes; the settings get a
 * branch of their own. Pages come through `lazyPage`, so building the tree imports none of these
 * components.
 */
import { createRootRoute, createRoute, createRouter, redirect } from '@tanstack/react-router';
import { lazyPage } from '#page/lib/lazy-page.tsx';
import type { PageAddress } from '#page/lib/pages/addresses.ts';
import { createPageHistory } from '#page/lib/pages/page-history.ts';
import { UNKNOWN_PATH } from '#page/lib/pages/shown-path.ts';
import { PageError } from './errors/page-error.tsx';
import { readLastSettingsRoute } from './settings/last-route.ts';
import { settingsRoutes } from './settings/routes.tsx';
import { AppShell } from './shell/app-shell.tsx';
import { workspaces } from './workspaces.ts';

const rootRoute = createRootRoute({ component: AppShell });
const getParentRoute = () => rootRoute;

/** Goes on to another page, without a step of its own for the way back. */
const redirectTo = (path: () => PageAddress) => () => {
  // Runs `path` on each visit, not while the tree is built, so `/settings` goes to the page
  // remembered by then.
  throw redirect({ to: path(), replace: true });
};

const settingsRoute = createRoute({
  getParentRoute,
  path: '/settings',
  component: lazyPage(async () => (await import('./settings/settings-page.tsx')).SettingsPage),
});
const lastSettingsRoute = createRoute({
  // With `/settings` as parent, `/` matches that address alone: `/settings/general` has its own
  // route and isn't redirected.
  getParentRoute: () => settingsRoute,
  path: '/',
  beforeLoad: redirectTo(readLastSettingsRoute),
});

/**
 * One workspace with two pages below it gives three entries here, all direct children of the root.
 */
const pages = workspaces.flatMap((workspace) => [workspace, ...(workspace.below ?? [])]);

export const routeTree = rootRoute.addChildren([
  ...pages.map(({ path, load }) => createRoute({ getParentRoute, path, component: lazyPage(load) })),
  settingsRoute.addChildren([lastSettingsRoute, ...settingsRoutes(() => settingsRoute)]),
  createRoute({
    getParentRoute,
    path: UNKNOWN_PATH,
    component: lazyPage(async () => (await import('./errors/not-found-page.tsx')).NotFoundPage),
  }),
]);

/** The one document is served for every address, so pages are told apart by the part behind "#". */
export const router = createRouter({
  routeTree,
  history: createPageHistory(),
  defaultPreload: 'intent',
  defaultPreloadDelay: 50,
  defaultErrorComponent: PageError,
  scrollRestoration: false,
});
