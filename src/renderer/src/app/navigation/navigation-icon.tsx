import type { CSSProperties } from 'react';
import type { NavigationEntry } from '../workspaces.ts';
import './navigation.css';

/** Stands in an element with the class `nav-entry`, whose pointer and focus it answers. */
export function NavigationIcon({ icon: Icon, motion, tint }: Pick<NavigationEntry, 'icon' | 'motion' | 'tint'>) {
  return (
    <Icon
      aria-hidden
      className="nav-icon"
      data-motion={motion}
      data-tinted={tint === undefined ? undefined : ''}
      style={{ '--tint': tint } as CSSProperties}
    />
  );
}
