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

/** Ends once the page, which stands in the document already, shows for the first time. */
export const whenFirstDrawn = (): Promise<void> =>
  (firstDrawing ??= new Promise((resolve) => {
    afterDrawing(resolve);
    setTimeout(resolve, UNSEEN_MS);
  }));
