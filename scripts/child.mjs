const parent = process.ppid;

/** Hears of everything that asks this script to end. */
export function onEndAsked(listener) {
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => listener(signal));
  // npm puts a shell in between, which dies of a signal without passing it on.
  if (!process.env.npm_lifecycle_event) return;
  const watch = setInterval(() => {
    if (process.ppid === parent) return;
    clearInterval(watch);
    listener('SIGTERM');
  }, 500);
}

/** Ends as the program that this script has started; that one may first save what it holds. */
export function followChild(child) {
  onEndAsked((signal) => child.kill(signal));
  child.on('exit', (code, signal) => process.exit(signal ? 1 : code));
}
