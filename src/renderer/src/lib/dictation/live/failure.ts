/** "missed": some of it became text, and some didn't. */
export type DictationIssue =
  | 'off'
  | 'model'
  | 'terms'
  | 'microphone'
  | 'connection'
  | 'transcription'
  | 'missed'
  | 'storage';

/**
 * The cause keeps the underlying error; with "microphone", the state's description and fault name
 * are drawn from it.
 */
export class Failure extends Error {
  readonly issue: DictationIssue;

  constructor(issue: DictationIssue, cause?: unknown) {
    super(issue, { cause });
    this.issue = issue;
  }
}

/**
 * Fits a promise's catch, and throws again, so whoever awaits it still sees a rejection.
 */
export const failWith = (issue: DictationIssue) => (cause: unknown) => {
  throw new Failure(issue, cause);
};
