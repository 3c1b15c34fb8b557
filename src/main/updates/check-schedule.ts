const STARTUP_UPDATE_CHECK_DELAY_MS = 10_000;
const UPDATE_CHECK_INTERVAL_MS = 21_600_000;
const UPDATE_CHECK_RETRY_MS = 3_600_000;

/** After failures in a row: soon at first, then more and more patiently. */
const nextUpdateCheckDelay = (failures: number): number =>
  failures > 0
    ? Math.min(UPDATE_CHECK_INTERVAL_MS, UPDATE_CHECK_RETRY_MS * 2 ** Math.min(failures - 1, 8))
    : UPDATE_CHECK_INTERVAL_MS;

/** Checks again and again, one check after the other, until the returned function is called. */
export function scheduleUpdateChecks(
  check: () => Promise<boolean>,
  startupDelay = STARTUP_UPDATE_CHECK_DELAY_MS,
): () => void {
  let failures = 0;
  let stopped = false;
  let timer: NodeJS.Timeout;
  const schedule = (delay: number) => (timer = setTimeout(() => void run(), delay).unref());
  async function run() {
    const succeeded = await check().catch(() => false);
    if (stopped) return;
    failures = succeeded ? 0 : failures + 1;
    schedule(nextUpdateCheckDelay(failures));
  }
  schedule(startupDelay);
  return () => {
    stopped = true;
    clearTimeout(timer);
  };
}
