import type * as english from './locales/en.ts';

type Catalogue = typeof english;

/** `amount_one` and `amount_other` are two forms of one text that is asked for as `amount`. */
type FamilyOrKey<Group, Key extends string> = Key extends `${infer Base}_one`
  ? `${Base}_other` extends keyof Group
    ? Base
    : Key
  : Key extends `${infer Base}_other`
    ? `${Base}_one` extends keyof Group
      ? Base
      : Key
    : Key;

type Keys<Group, Path extends string> = {
  [Key in keyof Group & string]: Group[Key] extends string
    ? `${Path}${FamilyOrKey<Group, Key>}`
    : Keys<Group[Key], `${Path}${Key}.`>;
}[keyof Group & string];

type TextAt<Group, Path extends string> = `${Path}_one` | `${Path}_other` extends keyof Group
  ? `${Group[`${Path}_other` & keyof Group] & string}{{count}}`
  : Path extends keyof Group
    ? Group[Path]
    : Path extends `${infer Head}.${infer Rest}`
      ? Head extends keyof Group
        ? TextAt<Group[Head], Rest>
        : never
      : never;

type Names<Text> = Text extends `${string}{{${infer Name}}}${infer Rest}` ? Name | Names<Rest> : never;

type ValueNames<Key extends string> = Key extends string ? Names<TextAt<Catalogue, Key>> : never;

/** Every key that can be asked for: `namespace.key` or `namespace.group.key`, a plural family by its base. */
export type TextKey = Keys<Catalogue, ''>;

/** The keys whose text takes no values: the type for tables that keep a key to be looked up later. */
export type PlainKey = { [Key in TextKey]: [ValueNames<Key>] extends [never] ? Key : never }[TextKey];

/** The values that a text names in double braces. `count` also picks the plural form. */
export type Values<Key extends string> = {
  [Name in ValueNames<Key>]: Name extends 'count' ? number : string | number;
};

/** A key that is written out has to be known; one with any text in it can't be. */
type KnownOrOpen<Key extends string> = Key extends TextKey
  ? Key
  : Record<never, 1> extends Record<Key, 1>
    ? Key
    : never;

/**
 * Looks a text up. A key may be put together from a value of a closed type:
 * t(`backend.${stage}`) fails the type check as soon as one stage has no text.
 * For a name that comes from outside, pass the text to show when there is none as `defaultValue`.
 */
export interface Translate {
  <Key extends TextKey>(key: Key, ...values: [ValueNames<Key>] extends [never] ? [] : [Values<Key>]): string;
  <Key extends `${keyof Catalogue}.${string}`>(
    key: KnownOrOpen<Key>,
    values: { defaultValue: string; [name: string]: string | number },
  ): string;
}
