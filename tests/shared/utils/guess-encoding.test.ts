import { expect, test } from 'vitest';
import { readTextBytes } from '#shared/utils/guess-encoding.ts';

const TONES = /[\u0300\u0301\u0303\u0309\u0323]/;

/** Vietnamese files have the tone behind its letter. */
function partsOf(letter: string): string[] {
  const apart = letter.normalize('NFD');
  const tone = TONES.exec(apart)?.[0];
  return tone ? [apart.replace(tone, '').normalize(), tone] : [letter];
}

/** Nothing that comes with Node.js writes these encodings: what their bytes stand for is turned round. */
function encoderOf(encoding: string): (text: string) => Uint8Array {
  const bytesOf = new Map<string, number[]>();
  const note = (...bytes: number[]) => {
    try {
      // In one piece, some Node.js versions take Windows-1252 for Latin-1.
      const letter = new TextDecoder(encoding, { fatal: true }).decode(new Uint8Array(bytes), { stream: true });
      if (letter && !bytesOf.has(letter)) bytesOf.set(letter, bytes);
    } catch {
      // They stand for none.
    }
  };
  for (let first = 0; first < 256; first++) note(first);
  if (/jis|euc|gb|big5/.test(encoding))
    for (let first = 0x81; first < 0xff; first++) for (let second = 0x40; second < 0xff; second++) note(first, second);
  return (text) =>
    Uint8Array.from(
      Array.from(text).flatMap(
        (letter) => bytesOf.get(letter) ?? partsOf(letter).flatMap((part) => bytesOf.get(part)!),
      ),
    );
}

test('older files of every language come in with their own letters', () => {
  const cases: [text: string, ...encodings: string[]][] = [
    ['أغلقت المرأة النافذة، ثم قالت لأخيها: لن يأتي القطار هذا المساء.', 'windows-1256', 'iso-8859-6'],
    ['Der Bäcker öffnete früh, und die Straße roch nach süßem Brot.', 'windows-1252', 'macintosh'],
    ['Mañana el niño volverá al jardín y buscará allí su cometa.', 'windows-1252'],
    ['Dès l’été, la fenêtre restait ouverte et ça sentait le café brûlé.', 'windows-1252', 'macintosh'],
    ['Mañá o avó irá á praia e o can correrá detrás das gaivotas.', 'windows-1252'],
    ['Non c’è più pane, però domani andrò in città e ne comprerò.', 'windows-1252'],
    ['De zeeën waren kalm, maar één matroos maakte ruzie om de coördinaten.', 'windows-1252'],
    ['A avó não tinha chaves; o irmão só voltou à tardinha, de coração leve.', 'windows-1252'],
    ['Den gamla båten låg kvar på stranden när hösten kom över sjön.', 'windows-1252'],
    ['Zanim łódź odpłynęła, babcia włożyła mu do kieszeni dwie śliwki.', 'windows-1250', 'iso-8859-2'],
    ['Když přišel večer, kůň stál u řeky a žádný člověk nebyl blízko.', 'windows-1250'],
    ['Утром на пристани никого не было, только чайки кричали над водой.', 'windows-1251', 'koi8-r', 'ibm866'],
    ['Її брат ще спав, коли потяг рушив і за вікном зникли останні хати.', 'windows-1251', 'koi8-u'],
    ['Yağmur dinince çocuklar sokağa çıktı, büyükanne ışığı söndürdü.', 'windows-1254'],
    ['Bà cụ mở cửa sổ, nhìn ra dòng sông và gọi đứa cháu về ăn cơm.', 'windows-1258'],
    ['ยายเปิดหน้าต่างแล้วเรียกหลานให้กลับมากินข้าวก่อนฝนตก', 'windows-874'],
    ['駅には誰もいなかった。「遅いね」と妹が言った。', 'shift_jis', 'euc-jp'],
    ['할머니는 창문을 열고 비가 오기 전에 아이들을 불렀다.', 'euc-kr'],
    ['下雨以前，奶奶打开窗户，叫孩子们回来吃饭。', 'gb18030'],
    ['下雨以前，奶奶打開窗戶，叫孩子們回來吃飯。', 'big5'],
  ];
  for (const [text, ...encodings] of cases)
    for (const encoding of encodings)
      expect(
        readTextBytes(encoderOf(encoding)(`1\n00:00:01,000 --> 00:00:04,000\n${text}\n`), 'en'),
        encoding,
      ).toContain(text);
});

test('a German file of DOS has its own letters, too', () => {
  const bytes = Buffer.from(
    'RGVyIEKEY2tlciCUZmZuZXRlIGZygWgsIHVuZCBkaWUgU3RyYeFlIHJvY2ggbmFjaCBzgeFlbSBCcm90Lg==',
    'base64',
  );
  expect(readTextBytes(bytes, 'en')).toBe('Der Bäcker öffnete früh, und die Straße roch nach süßem Brot.');
});

test('where a few letters fit two languages, it is the one of the person', () => {
  const word = Uint8Array.of(0x6b, 0x6f, 0xf1);
  expect(readTextBytes(word, 'en')).toBe('koñ');
  expect(readTextBytes(word, 'pl')).toBe('koń');
});

test('UTF-8 stays as it is, also when a letter at its end is cut off, and a picture is no text', () => {
  const bytes = new TextEncoder().encode('Ñandú, «Привет», '.repeat(20) + 'я');
  expect(readTextBytes(bytes, 'ru')).toContain('Привет», я');
  expect(readTextBytes(bytes.subarray(0, -1), 'ru')).toContain('Привет», \uFFFD');
  const picture = Uint8Array.from({ length: 4000 }, (_, at) => (at * at * 31 + (at >> 3)) % 256);
  expect(readTextBytes(picture, 'en')).toBeUndefined();
});
