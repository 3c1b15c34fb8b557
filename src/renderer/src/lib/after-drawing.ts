/** Runs what may wait until the browser has drawn what the page holds now. Gives the way to call it off. */
export function afterDrawing(run: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  // The frame's own callbacks run before it is drawn, a timer that they set runs after.
  const frame = requestAnimationFrame(() => (timer = setTimeout(run)));
  return () => {
    cancelAnimationFrame(frame);
    clearTimeout(timer);
  };
}

/** A window that nobody sees isn't drawn, and goes on all the same. */
const UNSEEN_MS = 500;

let firstDrawing: Promise<void> | undefined;

/** Ends once the page shows something for the first time: a frame before that may be empty. */
export const whenFirstDrawn = (): Promise<void> =>
  (firstDrawing ??= new Promise((resolve) => {
    const paints = new PerformanceObserver((list) => {
      if (list.getEntriesByName('first-contentful-paint').length === 0) return;
      paints.disconnect();
      resolve();
    });
    paints.observe({ type: 'paint', buffered: true });
    setTimeout(resolve, UNSEEN_MS);
  }));
