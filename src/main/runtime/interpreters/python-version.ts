const OLDEST = [3, 11] as const;

/** Whether the backend can't run on it. What isn't said, as in "3", speaks for no version. */
export function pythonTooOld(version: string): boolean {
  const [major = 0, minor = OLDEST[1]] = version.split('.').map((part) => Number.parseInt(part, 10));
  return major < OLDEST[0] || (major === OLDEST[0] && minor < OLDEST[1]);
}
