export type NamesOf<T> = T extends T ? keyof T : never;

/** What another program may have sent: the fields go by these names, but nobody has looked yet what is in them. */
export type Unchecked<T> = { readonly [Name in NamesOf<T>]?: unknown };
