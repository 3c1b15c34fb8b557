import type { SubscriptionMember } from '#bridge/table.ts';
import type { Shell, ShellWindow } from '#shell/port.ts';

/** Neither the window nor its page has gone away. */
export const isLiveWindow = (window: ShellWindow | null | undefined): window is ShellWindow =>
  window != null && !window.destroyed() && !window.page.destroyed();

/** Pushes to one page. false: there is nobody to tell any more. */
export function sendToLiveWindow<Payload extends unknown[]>(
  window: ShellWindow | null,
  member: SubscriptionMember<Payload>,
  ...payload: Payload
): boolean {
  if (!isLiveWindow(window)) return false;
  window.page.send(member.channel, ...payload);
  return true;
}

/** Pushes to every page of the application. */
export function broadcast<Payload extends unknown[]>(
  shell: Pick<Shell, 'windows'>,
  member: SubscriptionMember<Payload>,
  ...payload: Payload
): void {
  for (const window of shell.windows()) sendToLiveWindow(window, member, ...payload);
}

/** Brings a window to the front. false: it is gone. */
export function activateLiveWindow(window: ShellWindow | null): boolean {
  if (!isLiveWindow(window)) return false;
  window.show();
  return true;
}
