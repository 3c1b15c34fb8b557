import type { MouseEvent } from 'react';

/** For a button that takes the place of another: the second click of a double click would undo what the first one did. */
export const onFirstClick =
  (act: () => unknown) =>
  ({ detail }: Pick<MouseEvent, 'detail'>): void => {
    if (detail < 2) act();
  };
