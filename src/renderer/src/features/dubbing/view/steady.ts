/** Gives the same value again as long as nothing in it has changed, so that a letter in one line draws only that line. */
export function steady<Given extends unknown[], Value extends object>(make: (...given: Given) => Value) {
  let last: { given: Given; value: Value } | undefined;
  return (...given: Given): Value => {
    if (last && given.every((one, index) => one === last!.given[index])) return last.value;
    const value = make(...given);
    const entries = Object.entries(value);
    const old = last && Object.entries(last.value);
    const same =
      old?.length === entries.length && entries.every(([key, one], at) => old[at]![0] === key && old[at]![1] === one);
    last = { given, value: same ? last!.value : value };
    return last.value;
  };
}
