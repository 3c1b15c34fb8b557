/** The browser can't be run, or has broken down. Its cause is what it said last. */
export class BrowserFailure extends Error {
  readonly code = 'BROWSER_FAILED';
  readonly path: string;

  constructor(path: string, said: string) {
    const lastWords = said.trim().split('\n').slice(-3).join('\n');
    super(`The browser doesn't work (${path}):\n${lastWords}`, { cause: lastWords });
    this.path = path;
  }
}
