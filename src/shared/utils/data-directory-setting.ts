/** The backend's data folder as the settings that host and backend share name it: the line is left by a move. */
export function dataDirectorySetting(settings: string): string | undefined {
  const line = settings.split(/\r?\n/).find((candidate) => candidate.startsWith('KESTRANE_DATA_DIR='));
  if (line === undefined) return undefined;
  const value = line.slice(line.indexOf('=') + 1).trim();
  const quoted = /^'((?:[^'\\]|\\.)*)'/.exec(value);
  if (quoted) return quoted[1]!.replace(/\\([\\'])/g, '$1');
  // Lines written by hand: double quotes, or a comment at the end.
  return /^"([^"]*)"/.exec(value)?.[1] ?? value.replace(/\s+#.*$/, '');
}
