import type { NamesOf } from './unchecked.ts';

type Plain = string | number | boolean | bigint | symbol | null | undefined | Blob | AbortSignal;
type ItemOf<T> = T extends readonly (infer Item)[] ? Item : never;
type Inside<T, Name> = T extends T ? (Name extends keyof T ? T[Name] : never) : never;

/** The fields, at any depth, of which whoever gets them knows nothing: the other side of a route looks for them elsewhere. */
export type UnknownTo<Given, Wanted> = unknown extends Wanted
  ? never
  : Given extends Plain
    ? never
    : Given extends readonly (infer One)[]
      ? UnknownTo<One, ItemOf<NonNullable<Wanted>>>
      : string extends keyof Given | NamesOf<NonNullable<Wanted>>
        ? never
        : {
            [Name in keyof Given & string]: Name extends NamesOf<NonNullable<Wanted>>
              ? UnknownTo<Given[Name], Inside<NonNullable<Wanted>, Name>>
              : Name;
          }[keyof Given & string];
