/** Calls at once, then at most every so many milliseconds with the newest value. */
export function throttled<Value>(deliver: (value: Value) => void, ms: number) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let waiting: { value: Value } | undefined;

  function rest(): void {
    timer = setTimeout(() => {
      timer = undefined;
      if (!waiting) return;
      const { value } = waiting;
      waiting = undefined;
      rest();
      deliver(value);
    }, ms);
  }
  return {
    call(value: Value): void {
      if (timer !== undefined) waiting = { value };
      else {
        rest();
        deliver(value);
      }
    },
    /** What still waits is dropped. */
    stop: (): void => clearTimeout(timer),
  };
}
