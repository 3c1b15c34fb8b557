import { Toast } from '@base-ui/react/toast';

export type ToastKind = 'success' | 'info' | 'warning' | 'error' | 'loading';

export type ToastOptions = {
  description?: string;
  /** Milliseconds until it goes by itself; 0 keeps it. */
  duration?: number;
  /** A notice with the id of one that still shows takes its place. */
  id?: string;
  action?: { label: string; onClick: () => void };
};

export const toastManager = Toast.createToastManager();

/** What was told before anybody could show it: the notices' host comes a moment after the page. */
let early: (() => void)[] | undefined = [];

function tell(order: () => void): void {
  order();
  early?.push(order);
}

export function showEarlyNotices(): void {
  const orders = early ?? [];
  early = undefined;
  for (const order of orders) order();
}

function show(
  type: ToastKind,
  title: string,
  { duration, action, description, id = crypto.randomUUID() }: ToastOptions = {},
): string {
  tell(() =>
    toastManager.add({
      id,
      // Also when there is none: the notice whose place this one takes may have had one.
      description,
      type,
      title,
      priority: type === 'error' ? 'high' : 'low',
      timeout: duration ?? (type === 'loading' ? 0 : undefined),
      actionProps: action && { children: action.label, onClick: action.onClick },
    }),
  );
  return id;
}

/** Notices for actions whose place on the page may be gone by now. Each returns its id. */
export const toast = {
  success: (title: string, options?: ToastOptions) => show('success', title, options),
  info: (title: string, options?: ToastOptions) => show('info', title, options),
  warning: (title: string, options?: ToastOptions) => show('warning', title, options),
  error: (title: string, options?: ToastOptions) => show('error', title, options),
  loading: (title: string, options?: ToastOptions) => show('loading', title, options),
  dismiss: (id: string) => tell(() => toastManager.close(id)),
};
