import type { RouteComponent } from '@tanstack/react-router';
import type { ComponentType } from 'react';

/**
 * A page whose module is loaded when its route is entered, or ahead of that on intent. The router waits for `preload`
 * and shows its error screen when that fails; the next try loads again.
 */
export function lazyPage(load: () => Promise<ComponentType>): RouteComponent {
  let Page: ComponentType | undefined;
  let loading: Promise<void> | undefined;

  async function request() {
    try {
      Page = await load();
    } finally {
      loading = undefined;
    }
  }
  const LazyPage = () => Page && <Page />;
  return Object.assign(LazyPage, { preload: () => (Page ? Promise.resolve() : (loading ??= request())) });
}
