import type { ProjectMode } from '#page/lib/longform/draft.ts';

/** Another part of the page, in which fields of this store live: they are read there, and changed there. */
export interface Home<Fields extends object> {
  /** `mode` says which of the two long documents is open. */
  read(mode: ProjectMode): Fields;
  write(patch: Partial<Fields>, mode: ProjectMode): void;
  follow(tell: () => void): void;
}

/** What a home calls each of its fields that only have another name there. */
type Names<State> = Readonly<Record<string, keyof State>>;

export const underNames = <State extends object, const Given extends Names<State>>(state: State, names: Given) =>
  Object.fromEntries(Object.entries(names).map(([name, field]) => [name, state[field]])) as {
    -readonly [Name in keyof Given]: State[Given[Name]];
  };

/** The way back, for those fields that a change has. */
export const fromNames = <State extends object>(change: object, names: Names<State>): Partial<State> =>
  Object.fromEntries(
    Object.entries(change).flatMap(([name, value]) => (Object.hasOwn(names, name) ? [[names[name], value]] : [])),
  ) as Partial<State>;
