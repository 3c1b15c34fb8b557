/** In Russian, Ukrainian and Polish the past tells a woman from a man: "сказала", "сказав", "powiedział". */
const ENDS = String.raw`(?:ся|сь| się)?(?![\p{L}\p{M}])`;
const OF_WOMAN = String.raw`(?<=\p{Ll})(?:ла|ła)${ENDS}`;
const [woman, man] = [new RegExp(OF_WOMAN, 'u'), new RegExp(String.raw`\p{Ll}[лвł]${ENDS}`, 'u')];

/** Whom a narration without a name means, as far as its verb tells. */
export function pronounBy(narration: string): 'she' | 'he' | 'they' {
  if (woman.test(narration)) return 'she';
  return man.test(narration) ? 'he' : 'they';
}

const NAME = String.raw`\p{Lu}[\p{L}\p{M}’'-]*(?: \p{Lu}[\p{L}\p{M}’'-]*)*`;
const BEHIND = new RegExp(String.raw`^ (${NAME})`, 'u');
/** As in "Даша тихо сказала". */
const BEFORE = new RegExp(String.raw`(?<![\p{L}\p{M}])(${NAME}) (?:\p{Ll}+ )?\p{Ll}+$`, 'u');
/** A name and its verb stand in this many characters. */
const NEAR = 60;

/** Everybody of whom a text speaks as of a woman, in small letters. Most languages don't show it. */
function findWomen(text: string): Set<string> {
  const women = new Set<string>();
  for (const { 0: verb, index } of text.matchAll(new RegExp(OF_WOMAN, 'gu'))) {
    const end = index + verb.length;
    const behind =
      BEHIND.exec(text.slice(end, end + NEAR))?.[1]
        ?.toLowerCase()
        .split(' ') ?? [];
    const before =
      BEFORE.exec(text.slice(Math.max(0, index - NEAR), index))?.[1]
        ?.toLowerCase()
        .split(' ') ?? [];
    for (const at of behind.keys()) women.add(behind.slice(0, at + 1).join(' '));
    for (const at of before.keys()) women.add(before.slice(at).join(' '));
  }
  return women;
}

/** Tells whether a text speaks of somebody as of a woman. */
export function womenIn(text: string): (name: string) => boolean {
  let women: Set<string> | undefined;
  return (name) => (women ??= findWomen(text)).has(name.toLowerCase());
}
