import { join } from 'node:path';
import { promisify } from 'node:util';
import koffi from 'koffi';
import { resample } from '#shared/utils/resample.ts';
import { isSpoken } from '../hearing/detector.ts';
import { withoutEcho } from '../hearing/echo.ts';
import { writeSamples } from '../sound/wav.ts';
import { phrase } from '../texts.ts';
import { believeBlurred, believeLines, isSaid, mayBeBlurred } from './believe-lines.ts';
import { GrowingSound } from './growing-sound.ts';
import { linesOfWords } from './lines-of-words.ts';
import type { Heard, Listener, Open, Said, Sound } from './ports.ts';

const RATE = 16_000;
const FRAMES_PER_SECOND = 100;
const STACK = 16 * 2 ** 20;

/** After so many seconds of a sentence it can tell whether it understands any of it. */
const PROOFS_S = [1, 2.5, 5];
/** Before that it may understand another language by chance. */
const CERTAIN_S = 2.5;
/** No cough or other noise that sounds like a word is so long. */
const BEGINNING_S = 5;

/** Silence, noises, and the beginning and end of what was said. */
const NO_WORD = /^[<[]/;

/** What of the library is used, in the words of its own headers. */
function openLibrary(folder: string) {
  koffi.config({ async_stack_size: STACK });
  const base = koffi.load(join(folder, 'libsphinxbase.so.3'));
  const library = koffi.load(join(folder, 'libpocketsphinx.so.3'));
  const slow = (definition: string) =>
    promisify(library.func(definition).async) as (...args: unknown[]) => Promise<number>;
  return {
    options: library.func('void *ps_args()'),
    configure: base.func('void *cmd_ln_init(void *before, void *options, int strict, ...)'),
    logTo: base.func('int err_set_logfile(const char *path)'),
    create: library.func('void *ps_init(void *config)'),
    /** What it has learnt of a noise ends, and its times begin anew. */
    reset: library.func('int ps_start_stream(void *decoder)'),
    begin: library.func('int ps_start_utt(void *decoder)'),
    hear: slow('int ps_process_raw(void *decoder, const void *samples, size_t count, int later, int whole)'),
    end: slow('int ps_end_utt(void *decoder)'),
    text: library.func('const char *ps_get_hyp(void *decoder, void *score)'),
    firstWord: library.func('void *ps_seg_iter(void *decoder)'),
    nextWord: library.func('void *ps_seg_next(void *word)'),
    wordText: library.func('const char *ps_seg_word(void *word)'),
    wordFrames: library.func('void ps_seg_frames(void *word, _Out_ int *first, _Out_ int *last)'),
    wordChance: library.func('int ps_seg_prob(void *word, void *sound, _Out_ int *language, void *back)'),
    scale: library.func('void *ps_get_logmath(void *decoder)'),
    chance: base.func('double logmath_exp(void *scale, int logarithm)'),
  };
}

interface Decoder {
  pointer: unknown;
  /** What the library reads from: the reference keeps it in memory meanwhile. */
  samples?: Buffer;
}

export const open: Open<Listener> = async ({ library, model }) => {
  const sphinx = openLibrary(library!);
  /** One for each who speaks at the same time. */
  const free = [create()];
  // It has told of its start, and would go on to tell of each sentence.
  sphinx.logTo('/dev/null');

  function create(): Decoder {
    const options = {
      '-hmm': join(model!, 'en-us'),
      '-lm': join(model!, 'en-us.lm.bin'),
      '-dict': join(model!, 'cmudict-en-us.dict'),
      // Otherwise its times leave the pauses out.
      '-remove_silence': 'no',
    };
    const texts = Object.entries(options).flat();
    const config = sphinx.configure(
      null,
      sphinx.options(),
      1,
      ...texts.flatMap((text) => [TEXT, text]),
      'void *',
      null,
    );
    const pointer = config && sphinx.create(config);
    if (!pointer) throw new Error(phrase('PocketSphinx could not be started'));
    return { pointer };
  }

  function begin() {
    const decoder = free.pop() ?? create();
    sphinx.reset(decoder.pointer);
    sphinx.begin(decoder.pointer);
    return decoder;
  }

  async function hear(decoder: Decoder, { samples, sampleRate }: Sound, isWhole: boolean) {
    decoder.samples = writeSamples(resample(samples, sampleRate, RATE), 16);
    await sphinx.hear(decoder.pointer, decoder.samples, decoder.samples.length / 2, 0, Number(isWhole));
  }

  async function endWords(decoder: Decoder) {
    await sphinx.end(decoder.pointer);
    const heard = wordsOf(decoder);
    free.push(decoder);
    return heard;
  }

  async function end(decoder: Decoder, isKnown?: boolean) {
    const { words, surprise } = await endWords(decoder);
    const heard = linesOfWords(words);
    const lines = believeLines(heard, isKnown);
    return { heard, lines, isBlurred: lines.length === 0 && mayBeBlurred(words, surprise) };
  }

  async function hearWhole(sound: Sound) {
    const decoder = begin();
    await hear(decoder, sound, true);
    return decoder;
  }

  async function understand(sound: Sound, isKnown?: boolean): Promise<Heard> {
    const { heard, lines, isBlurred } = await end(await hearWhole(sound), isKnown);
    if (!isBlurred) return { language: 'en', lines };
    const { words } = await endWords(await hearWhole(withoutEcho(sound)));
    return { language: 'en', lines: believeBlurred(heard, words) };
  }

  /** How sure it is of a word shows only at the end. */
  function textSoFar({ pointer }: Decoder) {
    const words = (sphinx.text(pointer, null) ?? '').split(' ');
    return plain(words.filter((word: string) => isSaid(word)).join(' '));
  }

  function wordsOf({ pointer }: Decoder) {
    const words: Said[] = [];
    let surprise = 0;
    const scale = sphinx.scale(pointer);
    for (let word = sphinx.firstWord(pointer); word; word = sphinx.nextWord(word)) {
      const text: string = sphinx.wordText(word);
      const [first, last] = [[0], [0]];
      sphinx.wordFrames(word, first, last);
      const language = [0];
      const sure = Math.min(1, sphinx.chance(scale, sphinx.wordChance(word, null, language, null)));
      if (NO_WORD.test(text) || !isSaid(text, sure)) continue;
      surprise -= language[0]!;
      words.push({
        start: first[0]! / FRAMES_PER_SECOND,
        end: (last[0]! + 1) / FRAMES_PER_SECOND,
        text: plain(text),
        sure,
      });
    }
    return { words, surprise: surprise / words.length };
  }

  return {
    listen: (sound) => understand(sound),
    follow(isKnown = false) {
      let decoder = begin();
      let sentence: GrowingSound | undefined;
      const proofs = PROOFS_S.filter((seconds) => !isKnown || seconds >= CERTAIN_S);
      let understands = isKnown;
      const soFar = () => ({ samples: sentence!.read(0), sampleRate: sentence!.sampleRate });
      /** It guesses along, whatever it hears. How sure it is shows only at an end: then the sentence begins anew. */
      async function prove() {
        while (sentence!.seconds >= (proofs[0] ?? Infinity)) proofs.shift();
        understands = (await end(decoder, isKnown)).lines.length > 0;
        if (understands && sentence!.seconds >= CERTAIN_S) proofs.length = 0;
        decoder = begin();
        await hear(decoder, soFar(), false);
      }
      return {
        async hear(more) {
          await hear(decoder, more, false);
          (sentence ??= new GrowingSound(more.sampleRate)).add(more.samples);
          if (sentence.seconds >= (proofs[0] ?? Infinity)) await prove();
          return understands ? textSoFar(decoder) : '';
        },
        async end() {
          // Words that showed don't vanish for being just below the mark.
          const { lines, isBlurred } = await end(decoder, understands);
          const heard: Heard = { language: 'en', lines };
          if (!sentence || (sentence.seconds >= BEGINNING_S && !isBlurred)) return heard;
          if (!isSpoken(sentence.read(0), sentence.sampleRate)) return { ...heard, lines: [] };
          if (lines.length > 0) return heard;
          // It listened as it got used to the voice before. Of the whole sentence it knows how this one sounds.
          return understand(soFar(), understands);
        },
      };
    },
  };
};

/** Variadic functions are told the type of each value. */
const TEXT = 'const char *';

/** Of a word that can be said in several ways the library tells which one it heard: "the(2)". */
const plain = (text: string) => text.replaceAll(/\(\d+\)/g, '').replaceAll(/\bi\b/g, 'I');
