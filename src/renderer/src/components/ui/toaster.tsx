import { Toast } from '@base-ui/react/toast';
import { CircleCheck, Info, OctagonX, TriangleAlert, X } from 'lucide-react';
import { useEffect, useRef, type ReactNode } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { Button } from './button.tsx';
import { Spinner } from './spinner.tsx';
import type { Styled } from './styled.ts';
import { useStandingAside } from './use-standing-aside.ts';
import { showEarlyNotices, toastManager, type ToastKind } from '#page/lib/toast.ts';

const icons: Record<ToastKind, ReactNode> = {
  success: <CircleCheck />,
  info: <Info />,
  warning: <TriangleAlert />,
  error: <OctagonX />,
  loading: <Spinner />,
};

/**
 * The host of all notices, mounted once. It stands clear of the dock and of the page's foot, whose height a page puts
 * in `--foot-space`, and of a pane beside it, whose width is in `--pane-space`; while a dialog asks, in the corner
 * where none has its title or its buttons.
 */
export function Toaster({ className, ...props }: Styled<Toast.Viewport.Props>) {
  // Here and not below: the provider listens once its own effects have run.
  useEffect(showEarlyNotices, []);
  return (
    <Toast.Provider toastManager={toastManager}>
      <Toast.Portal>
        <Notices
          className={cn(
            'fixed end-[calc(1rem+var(--pane-space,0px))] bottom-[calc(1rem+var(--foot-space,0px)+var(--dock-space,0px))] z-60 flex w-88 transition-[translate] max-w-[calc(100vw-2rem)] flex-col-reverse gap-2',
            'in-[body:has([data-slot=dialog-content])]:start-4 in-[body:has([data-slot=dialog-content])]:end-auto in-[body:has([data-slot=dialog-content])]:bottom-4',
            className,
          )}
          {...props}
        />
      </Toast.Portal>
    </Toast.Provider>
  );
}

function Notices(props: Toast.Viewport.Props) {
  const { t } = useTranslation();
  const { toasts } = Toast.useToastManager();
  const viewport = useRef<HTMLDivElement>(null);
  useStandingAside(viewport, toasts.length > 0);
  return (
    <Toast.Viewport ref={viewport} data-slot="toaster" aria-label={t('common.notifications')} {...props}>
      {toasts.map((item) => (
        <Notice key={item.id} item={item} />
      ))}
    </Toast.Viewport>
  );
}

function Notice({ item }: { item: Toast.Root.ToastObject }) {
  const { t } = useTranslation();
  return (
    <Toast.Root
      toast={item}
      swipeDirection={['left', 'right']}
      className={cn(
        'notice pointable relative rounded-lg text-sm text-popover-foreground data-limited:hidden',
        'translate-x-(--toast-swipe-movement-x) transition-[opacity,scale] ease-out data-ending-style:scale-95 data-ending-style:opacity-0 data-starting-style:scale-95 data-starting-style:opacity-0',
      )}
    >
      <Toast.Content className="flex min-h-12 items-center gap-2.5 px-3 py-2.5 [&>svg]:text-(--kind)">
        {icons[item.type as ToastKind]}
        <div className="min-w-0 flex-1 wrap-anywhere">
          <Toast.Title className="font-normal" />
          <Toast.Description className="text-xs text-muted-foreground" />
        </div>
        <Toast.Action render={<Button variant="outline" size="xs" />} />
      </Toast.Content>
      <Toast.Close
        aria-label={t('common.dismiss')}
        className={cn(
          'absolute -end-2 -top-2 flex size-5 items-center justify-center rounded-full border bg-popover transition-opacity',
          // What stays until somebody closes it shows how.
          (item.timeout !== 0 || item.type === 'loading') && 'on-pointing',
        )}
      >
        <X className="size-3" />
      </Toast.Close>
    </Toast.Root>
  );
}
