/*
 * Records a breadcrumb once mounted and at each later hashchange.
 */
import { useEffect } from 'react';
import { recordRouteBreadcrumb } from '#page/lib/diagnostics/breadcrumbs.ts';

/** Notes each page that is opened. */
export function RouteBreadcrumbs(): null {
  useEffect(() => {
    const record = () => recordRouteBreadcrumb();
    // The page that is already open fires no hashchange.
    record();
    window.addEventListener('hashchange', record);
    return () => window.removeEventListener('hashchange', record);
  }, []);
  return null;
}
