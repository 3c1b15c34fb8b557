import { useRouterState, type RouterState } from '@tanstack/react-router';

/** The route of every address that no page owns. */
export const UNKNOWN_PATH = '$';

/** Ends the route of those below a page that shows itself for them. */
export const UNKNOWN_BELOW = '$unknown';

export const pathOf = ({ pathname }: { pathname: string }): string => pathname.replace(/\/+$/, '') || '/';

export const shownPath = ({ matches }: Pick<RouterState, 'matches'>): string =>
  pathOf(matches.at(-1) ?? { pathname: '' });

/** The address of the page that shows, which is the old one until the new page has loaded. */
export const useShownPath = (): string => useRouterState({ select: shownPath });

/** Whether one of these pages shows, or one below them. */
export const useShowsAny = (paths: readonly string[]): boolean =>
  useRouterState({
    select: (state) => paths.some((path) => `${shownPath(state)}/`.startsWith(`${path}/`)),
  });

/** The settings show whatever the speech backend does. */
export const useInSettings = (): boolean => /^\/settings(\/|$)/.test(useShownPath());

/** The part of the page that its address names; a new one with every visit. */
export const useAddressedPart = (): { hash: string } => useRouterState({ select: ({ location }) => location });

/** Whether the page that shows is one of the studio's. */
export const useKnownPath = (): boolean =>
  useRouterState({ select: ({ matches }) => matches.at(-1)?.routeId !== `/${UNKNOWN_PATH}` });
