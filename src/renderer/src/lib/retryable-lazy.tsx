import { useEffect, useState, useSyncExternalStore, type ComponentType, type ReactNode } from 'react';

/**
 * A component whose module is fetched when it is first shown. A failed fetch is raised while rendering, for the
 * enclosing boundary, and forgotten, so that the next one to mount tries again. It never suspends: a media element
 * inside it is created in place and asks for its source once.
 */
export function retryableLazy<Props extends object>(
  load: () => Promise<{ default: ComponentType<Props> }>,
  placeholder: ReactNode = null,
) {
  let loaded: ComponentType<Props> | undefined;
  let loading: Promise<void> | undefined;
  const listeners = new Set<() => void>();

  const subscribe = (listener: () => void) => {
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
    };
  };

  async function request() {
    try {
      loaded = (await load()).default;
      for (const listener of listeners) listener();
    } finally {
      loading = undefined;
    }
  }

  /** Fetches it ahead of time. */
  const preload = (): Promise<void> => (loading ??= request());

  function RetryableLazy(props: Props) {
    const Loaded = useSyncExternalStore(subscribe, () => loaded);
    const [failure, setFailure] = useState<{ error: unknown }>();

    useEffect(() => {
      if (loaded) return;
      let mounted = true;
      preload().catch((error: unknown) => {
        if (mounted) setFailure({ error });
      });
      return () => {
        mounted = false;
      };
    }, []);

    if (failure) throw failure.error;
    return Loaded ? <Loaded {...props} /> : placeholder;
  }
  return Object.assign(RetryableLazy, { preload });
}
