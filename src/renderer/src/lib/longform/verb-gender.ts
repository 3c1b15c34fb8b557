import { asPattern } from '#shared/utils/listed-words.ts';

const ENDS = String.raw`(?:ся|сь| się)?(?![\p{L}\p{M}])`;
/** In Russian, Ukrainian and Polish the past tells a woman from a man: "сказала", "сказав", "powiedział". */
const OF_WOMAN = String.raw`\p{Ll}(?:ла|ła)${ENDS}`;
const OF_MAN = String.raw`\p{Ll}[лвł]${ENDS}`;
const [woman, man] = [new RegExp(OF_WOMAN, 'u'), new RegExp(OF_MAN, 'u')];

/** Whom a narration without a name means, as far as its verb tells. */
export function pronounBy(narration: string): 'she' | 'he' | 'they' {
  if (woman.test(narration)) return 'she';
  return man.test(narration) ? 'he' : 'they';
}

/** Tells whether a text speaks of somebody as of a woman. Most languages don't show it. */
export function womenIn(text: string): (name: string) => boolean {
  const known = new Map<string, boolean>();
  const isShown = woman.test(text);
  return (name) => {
    let isWoman = known.get(name);
    if (isWoman === undefined) {
      const written = asPattern(name).replaceAll('*', String.raw`\*`);
      const beside = String.raw`(?:(?<=${OF_WOMAN} ${written})|(?= (?:\p{Ll}+ )?${OF_WOMAN}))`;
      isWoman = isShown && new RegExp(String.raw`${written}(?![\p{L}\p{M}])${beside}`, 'u').test(text);
      known.set(name, isWoman);
    }
    return isWoman;
  };
}
