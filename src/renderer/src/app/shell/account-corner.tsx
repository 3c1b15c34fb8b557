import { useLayoutEffect, useRef } from 'react';
import { latePart } from '#page/components/late-part.tsx';
import { slots } from '../slots.tsx';

const SystemNotifications = latePart(
  async () => (await import('../notices/system-notifications.tsx')).SystemNotifications,
  <span className="size-7" />,
);

/** Kept between a title bar's own tools and the corner. */
const GAP = 12;

/** What stands in the window's upper corner on every page. Title bars keep clear of it by `--corner-space`. */
export function AccountCorner({ notificationsEnabled }: { notificationsEnabled: boolean }) {
  const corner = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const box = corner.current;
    if (!box) return;
    const { style } = document.documentElement;
    const measure = () => {
      if (box.childElementCount > 0)
        style.setProperty('--corner-space', `${Math.ceil(box.getBoundingClientRect().width) + GAP}px`);
      else style.removeProperty('--corner-space');
    };
    // It also tells the first size, once the page is laid out: to ask sooner would have it laid out twice.
    const sizes = new ResizeObserver(measure);
    sizes.observe(box);
    const children = new MutationObserver(measure);
    children.observe(box, { childList: true, subtree: true });
    return () => {
      sizes.disconnect();
      children.disconnect();
      style.removeProperty('--corner-space');
    };
  }, []);

  const { callPill: CallPill, recordingPill: RecordingPill, updatePill: UpdatePill, accountMenu: AccountMenu } = slots;
  return (
    <div
      ref={corner}
      className="fixed end-[calc(14px+var(--window-controls))] top-0 z-30 flex h-(--bar) items-center gap-2 [app-region:no-drag] empty:hidden"
    >
      <CallPill />
      <RecordingPill />
      <UpdatePill />
      <AccountMenu />
      <SystemNotifications enabled={notificationsEnabled} />
    </div>
  );
}
