import type { MouseEvent } from 'react';
import { getBridge } from './bridge.ts';
import { runRendererTask } from './diagnostics/error-recovery.ts';
import { openWebLink } from './web-link.ts';

/** What makes a link open in the person's own browser: a window of the application shows nothing else. */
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
