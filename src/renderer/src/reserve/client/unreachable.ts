import { tr } from '#page/i18n/index.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { contactAge, lastBackendContact } from '#page/lib/backend/contact.ts';

export type DeploymentMode = 'desktop' | 'dev' | 'server';

export const deploymentMode = (): DeploymentMode => (getBridge() ? 'desktop' : import.meta.env.DEV ? 'dev' : 'server');

/** For a request that found no backend, and no crash to blame: where a person can look. */
export function unreachableBackendMessage(mode = deploymentMode(), now = Date.now()): string {
  const last = lastBackendContact();
  const contact =
    last === null
      ? tr('backendUnreachable.contact_never')
      : tr('backendUnreachable.contact_recent', { ago: contactAge(last, now) });
  if (mode !== 'desktop') return tr(`backendUnreachable.${mode}`, { contact });
  return tr('backendUnreachable.desktop', {
    contact,
    retry: tr('bootstrap.retry'),
    cleanRetry: tr('bootstrap.clean_retry'),
  });
}

/** For a 404 that another server sent. */
export const misroutedBackendMessage = (url: string): string => tr('backendUnreachable.misrouted', { url });
