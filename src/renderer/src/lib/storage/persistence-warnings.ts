/** Only the kind of an error enters a warning, never its message: that may hold what was being written. */
function errorClass(error: unknown): string {
  try {
    const name = (error as { name?: unknown } | null)?.name;
    return typeof name === 'string' && /^[A-Za-z][A-Za-z0-9]*Error$/.test(name) ? name : 'UnknownError';
  } catch {
    return 'UnknownError';
  }
}

/** Says once of each kind of failure that something could not be kept. */
export function createPersistenceWarnings(warn: (text: string) => void) {
  const said = new Set<string>();
  return (operation: string, key: string, error: unknown): void => {
    const text = `[persistence] ${operation} failed for ${key} (${errorClass(error)})`;
    if (said.has(text)) return;
    said.add(text);
    warn(text);
  };
}
