/** A slice changes the root store as if it were the whole of it. */
export type SetState<Slice> = (patch: Partial<Slice> | ((state: Slice) => Partial<Slice>)) => void;

/** A new value, or how to make it from the current one. */
export type Change<Value> = Value | ((current: Value) => Value);

export type Setters<Fields> = {
  [Key in keyof Fields & string as `set${Capitalize<Key>}`]: (change: Change<Fields[Key]>) => void;
};

export const changed = <Value>(change: Change<Value>, current: Value): Value =>
  typeof change === 'function' ? (change as (current: Value) => Value)(current) : change;

/** One setter for each field, named after it. */
export function fieldSetters<Fields extends object>(fields: Fields, set: SetState<Fields>): Setters<Fields> {
  const setters = Object.keys(fields).map((name) => {
    const key = name as keyof Fields & string;
    const setter = (change: Change<Fields[typeof key]>) =>
      set((state) => ({ [key]: changed(change, state[key]) }) as Partial<Fields>);
    return [`set${name[0]!.toUpperCase()}${name.slice(1)}`, setter];
  });
  return Object.fromEntries(setters) as Setters<Fields>;
}
