import { randomFrom } from '../sound/random.ts';

/** What a designed voice's throat and mouth are like. */
export interface Body {
  /** The middle of its melody. */
  hertz: number;
  /** Where its resonances lie, in per cent of a grown man's: the smaller the head, the higher. */
  resonance: number;
  /** From 0 to 9. */
  roughness: number;
  /** From 0 to 20. */
  tremble: number;
  whispers: boolean;
  /** Below 4096; no two sound alike. */
  grain: number;
}

const CODE = /^b(\d{2,3})-(\d{2,3})-(\d)-(\d{1,2})-([vw])-(\d{1,4})$/;

/** Stands where other voices name a variant of the synthesizer. */
export const writeBody = ({ hertz, resonance, roughness, tremble, whispers, grain }: Body) =>
  ['b' + Math.round(hertz), Math.round(resonance), roughness, tremble, whispers ? 'w' : 'v', grain].join('-');

export function readBody(variant: string): Body | undefined {
  const [, hertz, resonance, roughness, tremble, style, grain] = CODE.exec(variant) ?? [];
  if (!hertz) return undefined;
  return {
    hertz: Number(hertz),
    resonance: Number(resonance),
    roughness: Number(roughness),
    tremble: Number(tremble),
    whispers: style === 'w',
    grain: Number(grain),
  };
}

/** What the voices that are designed here keep to. */
const REACH = {
  hertz: [70, 380],
  resonance: [90, 136],
  roughness: [0, 4],
  tremble: [0, 12],
  grain: [0, 4095],
} as const;

/** Far from a person's throat the synthesizer hardly speaks. */
export const isHuman = (body: Body): boolean =>
  (Object.keys(REACH) as (keyof typeof REACH)[]).every(
    (key) => body[key] >= REACH[key][0] && body[key] <= REACH[key][1],
  );

const RESONANCES = 6;
/** Air instead of a tone. */
const WHISPER = 'voicing 17\nbreath 75 75 50 40 15 10\nbreathw 150 150 200 200 400 400';

/** The synthesizer's description of such a voice. */
export function bodyFile({ hertz, resonance, roughness, tremble, whispers, grain }: Body): string {
  const random = randomFrom(grain);
  const around = (middle: number, spread: number) => Math.round(middle * (1 + (random() * 2 - 1) * spread));
  const resonances = Array.from({ length: RESONANCES }, (_, at) => {
    const place = around(resonance, 0.03);
    const height = around(whispers && at === 0 ? 0 : 100, at < 2 ? 0.12 : 0.35);
    return `formant ${at} ${at === 0 ? 100 : place} ${height} ${around(100, 0.25)}`;
  });
  const liveliness = 0.14 + random() * 0.1;
  return [
    'language variant',
    'name own',
    `pitch ${Math.round(hertz * (1 - liveliness))} ${Math.round(hertz * (1 + liveliness))}`,
    ...resonances,
    `roughness ${roughness}`,
    `flutter ${whispers ? 20 : tremble}`,
    ...(whispers ? [WHISPER] : []),
    '',
  ].join('\n');
}
