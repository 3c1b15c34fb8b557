import { plain, TITLES } from './named-person.ts';

const isTitled = (name: string) => TITLES.has(plain(name.split(' ', 1)[0]));

/** "Dr. Anna Berg" is Anna Berg, while a Mrs. may have her husband's name, and Mr. Berg be anybody's father. */
function withoutTitle(name: string): string {
  const [title, ...words] = name.split(' ');
  return words.length > 1 && TITLES.has(plain(title)) && plain(title) !== 'mrs' ? withoutTitle(words.join(' ')) : name;
}

/** "Mr Hale" is Mr. Hale. */
const withoutDots = (name: string): string => name.replaceAll('.', '');

/** Korean may put 이 behind a name that ends in a consonant: 수진이 is 수진. */
const withoutKoreanEnding = (name: string): string =>
  /[가-힣]이$/.test(name) && (name.charCodeAt(name.length - 2) - 0xac00) % 28 > 0 ? name.slice(0, -1) : name;

/** What else somebody may be called: the first words of a name, or the last. */
function partsOf(name: string): Set<string> {
  const words = name.split(' ');
  const untitled = withoutTitle(name).split(' ');
  return new Set([
    ...words.slice(1).map((_, at) => words.slice(at + 1).join(' ')),
    ...untitled.slice(1).map((_, at) => untitled.slice(0, at + 1).join(' ')),
  ]);
}

/**
 * One name for everybody who is called by several: "Anna" is Anna Berg, unless there is an Anna Lee too. Whoever is known
 * already keeps their name.
 */
export function wholeNames(called: Iterable<string>, known: readonly string[] = []): Map<string, string> {
  const names = new Set([...called, ...known]);
  const spellings = new Map<string, string>();
  for (const name of names) if (!spellings.has(withoutDots(name))) spellings.set(withoutDots(name), name);
  const untitled = (name: string) =>
    [withoutTitle(name), withoutKoreanEnding(name)].find((plainer) => plainer !== name && names.has(plainer)) ??
    spellings.get(withoutDots(name))!;
  const longer = new Map<string, string[]>();
  for (const name of new Set([...names].map(untitled)))
    for (const part of partsOf(name)) {
      const others = longer.get(part);
      if (others) others.push(name);
      else longer.set(part, [name]);
    }
  const wholeOf = (name: string) => {
    const [whole, ...others] = (longer.get(untitled(name)) ?? []).filter((one) => !longer.has(one));
    return whole && others.length === 0 && !isTitled(withoutTitle(whole)) ? whole : untitled(name);
  };
  const keeping = new Map(known.map((name) => [wholeOf(name), name]));
  for (const name of known) keeping.set(name, name);
  return new Map([...names].map((name) => [name, keeping.get(name) ?? keeping.get(wholeOf(name)) ?? wholeOf(name)]));
}
