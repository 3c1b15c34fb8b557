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

function show(
  type: ToastKind,
  title: string,
  { duration, action, description, ...options }: ToastOptions = {},
): string {
  return toastManager.add({
    ...options,
    // Also when there is none: the notice whose place this one takes may have had one.
    description,
    type,
    title,
    priority: type === 'error' ? 'high' : 'low',
    timeout: duration ?? (type === 'loading' ? 0 : undefined),
    actionProps: action && { children: action.label, onClick: action.onClick },
  });
}

/** Notices for actions whose place on the page may be gone by now. Each returns its id. */
export const toast = {
  success: (title: string, options?: ToastOptions) => show('success', title, options),
  info: (title: string, options?: ToastOptions) => show('info', title, options),
  warning: (title: string, options?: ToastOptions) => show('warning', title, options),
  error: (title: string, options?: ToastOptions) => show('error', title, options),
  loading: (title: string, options?: ToastOptions) => show('loading', title, options),
  dismiss: (id: string) => toastManager.close(id),
};
