// oxlint-disable-next-line no-restricted-imports -- what everything else uses is made of it
import { createLink } from '@tanstack/react-router';
import type { ComponentProps, KeyboardEvent } from 'react';
import { servedByHost } from '../own-page.ts';
import type { PageAddress } from './addresses.ts';

function pressOnEnter(event: KeyboardEvent<HTMLAnchorElement>): void {
  if (event.key === 'Enter' && !event.ctrlKey && !event.metaKey) event.currentTarget.click();
}

/**
 * In the application's window an address would make the browser show it under the pointer, and open a second copy of
 * the application on a middle click.
 */
function Anchor({ href, children, onKeyDown, ...props }: ComponentProps<'a'>) {
  // A tooltip around the link listens to keys, too.
  const onKey = (event: KeyboardEvent<HTMLAnchorElement>) => {
    onKeyDown?.(event);
    pressOnEnter(event);
  };
  const own = servedByHost()
    ? { role: 'link', tabIndex: 0, ...props, onKeyDown: onKey }
    : { href, ...props, onKeyDown };
  return <a {...own}>{children}</a>;
}

const RouterLink = createLink(Anchor);

type PageLinkProps = Omit<ComponentProps<'a'>, 'href'> & {
  to: PageAddress;
  /** The element id of a setting on that page, which then comes into view. */
  hash?: string | undefined;
  /** Whether it is marked as the page that shows; when not given, it is on its page and on those below. */
  current?: boolean;
};

/** A link to another page of the application. */
export const PageLink = ({ current, ...props }: PageLinkProps) =>
  current === undefined ? (
    <RouterLink {...props} />
  ) : (
    <RouterLink {...props} activeOptions={{ exact: true }} aria-current={current ? 'page' : undefined} />
  );
