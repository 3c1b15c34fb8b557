/** Works on several things at a time, and gives the results one after the other in the order of the things. */
export async function* inOrder<T, Result>(
  things: Iterable<T>,
  most: number,
  work: (thing: T) => Promise<Result>,
): AsyncGenerator<Result> {
  const coming: Promise<Result>[] = [];
  for (const thing of things) {
    const result = work(thing);
    // Whoever stops listening after a failure leaves the others to themselves.
    result.catch(() => {});
    coming.push(result);
    if (coming.length >= most) yield await coming.shift()!;
  }
  for (const result of coming) yield await result;
}
