/** One language into another, by the name under which the translator knows it. */
export interface Direction {
  mode: string;
  from: string;
  to: string;
  /** Of the target, where it has several. */
  region: string | undefined;
}

/** What the translator lists, a name such as "eng-spa" or "es-pt_BR" on each line; both spellings mean a language. */
export const readDirections = (listing: string): Direction[] =>
  listing.split('\n').flatMap((line) => {
    const [mode, from, to, region] = /^([a-z]{2,3})-([a-z]{2,3})(?:_([A-Z]{2}))?$/.exec(line.trim()) ?? [];
    if (!mode || !from || !to) return [];
    const [source = from, target = to] = [from, to].flatMap((code) => Intl.getCanonicalLocales(code));
    return [{ mode, from: source, to: target, region }];
  });

/** The shortest way to each language that is connected with the source, through others where it must. */
function waysFrom(directions: readonly Direction[], source: string, region?: string): Map<string, Direction[]> {
  const ways = new Map<string, Direction[]>([[source, []]]);
  for (const [language, way] of ways) {
    for (const direction of directions) {
      if (direction.from !== language || ways.has(direction.to)) continue;
      const variants = directions.filter((one) => one.from === language && one.to === direction.to);
      ways.set(direction.to, [...way, variants.find((one) => one.region === region) ?? direction]);
    }
  }
  return ways;
}

/** None when they aren't connected. */
export function findWay(directions: readonly Direction[], source: string, target: string): Direction[] | undefined {
  const [from = source] = source.split('-');
  const [to = target, region] = target.split('-');
  return waysFrom(directions, from, region).get(to);
}

/** By language, all those into which it can be translated. */
export const listReach = (directions: readonly Direction[]): Record<string, string[]> =>
  Object.fromEntries(
    [...new Set(directions.map(({ from }) => from))].map((from) => [from, [...waysFrom(directions, from).keys()]]),
  );
