import { readFile } from 'node:fs/promises';
import { fileURLToPath } from 'node:url';
import createEngine, { type EngineOptions, type FileSystem } from 'espeak-ng';
import { clamp } from '#shared/utils/clamp.ts';
import { say } from '../texts.ts';
import { accentFile } from './accents.ts';
import { arabicWords, readArabic } from './by-language/arabic.ts';
import { bodyFile, readBody } from './body.ts';
import { readBurmese } from './by-language/burmese.ts';
import { markEnglish, needsMarks } from './by-language/foreign-words.ts';
import { readThai } from './by-language/thai.ts';
import { withThaiSounds } from './by-language/thai-sounds.ts';
import { readSamples, readWav } from '../sound/wav.ts';
import type { Voice } from './voice.ts';

/** Compiling takes far longer than speaking a line, so it happens once. */
let compiled: Promise<WebAssembly.Module> | undefined;

export const compile = () => (compiled ??= load());

const load = async () =>
  WebAssembly.compile(await readFile(fileURLToPath(new URL('espeak-ng.wasm', import.meta.resolve('espeak-ng')))));

const WORDS_PER_MINUTE = 170;
const DATA = '/usr/local/share/espeak-ng-data';
const VOICES = `${DATA}/voices`;
const SOUNDS = `${DATA}/phontab`;
/** Thai and Burmese tell words apart by their melody, which moves further than the usual 50. */
const TONES_RANGE = 80;

const marksOf = (language: string) => (needsMarks(language) ? ['-m'] : []);

/** Burmese is spoken with the sounds of Thai, which has all that it needs. */
const hasThaiSounds = (language: string) => language === 'th' || language === 'my';
const voiceOf = (language: string) => (hasThaiSounds(language) ? 'th' : language);

async function start(language: string, prepare: (files: FileSystem) => void, options: EngineOptions, seed = 0) {
  const module = await compile();
  let files: FileSystem | undefined;
  return createEngine({
    ...options,
    preRun: [
      ({ FS }) => {
        files = FS;
        prepare(FS);
      },
    ],
    // Its own files are there only now.
    onRuntimeInitialized() {
      if (hasThaiSounds(language)) files?.writeFile(SOUNDS, withThaiSounds(files.readFile(SOUNDS)));
    },
    instantiateWasm(imports, done) {
      // Its breath follows from the clock; with the same clock a text always sounds the same.
      Object.assign(imports.env, { emscripten_date_now: () => seed * 1000 });
      const begin = async () => done(await WebAssembly.instantiate(module, imports), module);
      void begin();
      return {};
    },
  });
}

/** How the synthesizer would say a text, in its own spelling of sounds and clause by clause. */
export async function soundsOf(text: string, language: string): Promise<string[]> {
  const said: string[] = [];
  await start(language, (files) => files.writeFile('text.txt', text), {
    print(line) {
      if (line.trim()) said.push(line.trim());
    },
    arguments: [...marksOf(language), '-q', '-x', '-b', '1', '-v', voiceOf(language), '-f', 'text.txt'],
  });
  return said;
}

async function soundsOfEach(words: readonly string[], language: string): Promise<ReadonlyMap<string, string>> {
  const said = await soundsOf(words.join('.\n'), language);
  // Otherwise nobody knows which sounds belong to which word.
  return new Map(said.length === words.length ? words.map((word, at) => [word, said[at]!]) : []);
}

/** A text as the synthesizer itself needs it. */
export async function readable(text: string, language: string): Promise<string> {
  if (language === 'th') return readThai(text);
  if (language === 'my') return readBurmese(text);
  if (language === 'ar') return readArabic(text, await soundsOfEach(arabicWords(text), language));
  return needsMarks(language) ? markEnglish(text) : text;
}

/** Speaks one stretch of text at the synthesizer's own sample rate. */
export async function synthesize(text: string, language: string, voice: Voice, speed: number, seed = 0) {
  const faults: string[] = [];
  const accent = accentFile(language);
  const body = readBody(voice.variant);
  const written = await readable(text, language);
  // Through a file, so that a text beginning with a hyphen is never taken for a switch.
  const prepare = (files: FileSystem) => {
    files.writeFile('text.txt', written);
    files.mkdirTree(`${VOICES}/!v`);
    if (accent) files.writeFile(`${VOICES}/own`, accent);
    if (body) files.writeFile(`${VOICES}/!v/own`, bodyFile(body));
  };
  const spoken: EngineOptions = {
    print() {},
    printErr: (line) => void faults.push(line),
    arguments: [
      ...marksOf(language),
      ...Object.entries({
        '-f': 'text.txt',
        '-w': 'speech.wav',
        // The text is UTF-8.
        '-b': '1',
        '-v': `${accent ? 'own' : voiceOf(language)}+${body ? 'own' : voice.variant}`,
        '-p': Math.round(clamp(voice.pitch, 0, 99)),
        ...(hasThaiSounds(language) && { '-P': TONES_RANGE }),
        '-s': Math.round(clamp(WORDS_PER_MINUTE * voice.rate * speed, 80, 450)),
      }).flatMap(([name, value]) => [name, String(value)]),
    ],
  };
  const engine = await start(language, prepare, spoken, seed);
  let file: Uint8Array;
  try {
    file = engine.FS.readFile('speech.wav');
  } catch {
    throw new Error(faults[0] ?? say('The synthesizer gave no sound'));
  }
  const wav = readWav(file);
  if (!wav) throw new Error(say('The synthesizer gave no sound'));
  return { samples: readSamples(file.subarray(wav.start, wav.start + wav.length), wav), sampleRate: wav.sampleRate };
}
