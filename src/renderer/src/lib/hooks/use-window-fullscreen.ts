import { useEffect, useState } from 'react';
import { getBridge } from '../bridge.ts';

/** Whether the application's window fills the screen. What the host pushes counts more than its later first answer. */
export function useWindowFullscreen(): boolean {
  const [fullscreen, setFullscreen] = useState(false);
  useEffect(() => {
    const app = getBridge()?.app;
    if (!app) return;
    let known = false;
    const unsubscribe = app.onFullScreen((next) => {
      known = true;
      setFullscreen(next);
    });
    app.isFullScreen().then(
      (first) => {
        if (!known) setFullscreen(first);
      },
      () => undefined,
    );
    return () => {
      known = true;
      unsubscribe();
    };
  }, []);
  return fullscreen;
}
