/** Without a message bus it complains all the time, and works. */
const isNoise = (line: string) => line === '' || line.includes(':ERROR:dbus/');

/** The browser can't be run, or has broken down. Its cause is what it said last. */
export class BrowserFailure extends Error {
  readonly code = 'BROWSER_FAILED';
  readonly path: string;

  constructor(path: string, said: string) {
    const lines = said.split('\n').filter((line) => !isNoise(line));
    const lastWords = lines.slice(-3).join('\n');
    super(`The browser doesn't work (${path}):\n${lastWords}`, { cause: lastWords });
    this.path = path;
  }
}
