/** Only what the browser doesn't have by itself. */
export function provide(owner: object, name: string | symbol, value: unknown): void {
  if (!Reflect.get(owner, name)) Object.defineProperty(owner, name, { value, configurable: true });
}
