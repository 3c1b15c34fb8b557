import type { MouseEvent } from 'react';
import { getBridge } from './bridge.ts';
import { runRendererTask } from './diagnostics/error-recovery.ts';
import { openWebLink } from './web-link.ts';

/** What makes a link open in the person's own browser, and not in a window of the application. */
export const outsideLink = (address: string) => ({
  href: address,
  target: '_blank',
  rel: 'noreferrer',
  onClick: (event: MouseEvent) => {
    if (!getBridge()) return;
    event.preventDefault();
    runRendererTask('Open a web page', () => openWebLink(address));
  },
});
