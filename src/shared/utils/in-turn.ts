export type InTurn = <Result>(work: () => Promise<Result>) => Promise<Result>;

/** Runs what it is given one after the other, whatever becomes of each. */
export function createTurns(): InTurn {
  let last: Promise<unknown> = Promise.resolve();
  return (work) => {
    const result = last.then(work);
    last = result.catch(() => {});
    return result;
  };
}
