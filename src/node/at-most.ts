/** Waits for work at most so long, then gives undefined; the work itself goes on. Waiting keeps no process alive. */
export async function atMost<Result>(ms: number, work: Promise<Result>): Promise<Result | undefined> {
  let timer: NodeJS.Timeout | undefined;
  const late = new Promise<undefined>((resolve) => {
    timer = setTimeout(resolve, ms, undefined).unref();
  });
  return await Promise.race([work, late]).finally(() => clearTimeout(timer));
}
